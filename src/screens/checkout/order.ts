import { costOf, fenOf, sumOf, twoDecimals } from '../../backend/money'
import { adding, textOf, type Query, type Row } from '../../backend/records'
import type { Service, Written } from '../../backend/tables'
import { NewDate } from '../../backend/times'
import { orderLines, orders } from '../../campus/orders/orders'
import type { OrderLine } from '../../campus/orders/tables'
import { bringsGrant, getDiscount } from './discounts'
import { closureOf, isShort } from './obstacles'
import { discountOf, getSumMoney, goodsTotalOf, hasMode, packChargeOf, totalOf, type Group } from './prices'
import type { Address, CartLine, Depot, Packet } from './tables'

// Checks whether a checkout can be ordered, and builds the one nested request that orders it.

export interface Checkout {
  resultscModel: Group[]
  AllDiscountOne?: Packet
  currAddress?: Address
  depotAddress?: Depot
  /** "2018-03-05" */
  delivery_date: string
  delivery_time: string
  allWeight: string | 0
}

/** Returns whether the buyer has to choose a depot, where they pick up the goods. */
export const needsDepot = (lines: CartLine[]) => hasMode(lines, '自取')
/** Returns whether the checkout shows an address. It is optional if nothing is delivered. */
export const needsAddress = (lines: CartLine[]) => hasMode(lines, '配送') || !needsDepot(lines)

/**
 * Returns the first objection, in this order: a closed merchant, a missing address or depot, short stock. Merchants
 * after the first one with short stock are not checked.
 */
export function objectionTo({
  resultscModel: groups,
  currAddress,
  depotAddress,
}: Checkout): string | undefined {
  // The server would accept an order without lines. The buyer would pay for it, and lose the cart lines.
  if (!groups.length || groups.some(({ subCh }) => !subCh.length)) return '提交订单失败'

  const firstShort = groups.findIndex(({ subCh }) => subCh.some(isShort))
  const examined = firstShort < 0 ? groups : groups.slice(0, firstShort + 1)
  const closure = examined.map(closureOf).find(Boolean)
  if (closure) return closure

  const lines = examined.flatMap(({ subCh }) => subCh)
  if (hasMode(lines, '配送') && !currAddress) return '您还没有选择收货地址!'
  if (needsDepot(lines) && !depotAddress) return '您还没有选择仓库地址!'

  const short = groups[firstShort]?.subCh.findLast(isShort)
  return short && `抱歉，${textOf(short.goods_name)}暂时没有货！`
}

/** Returns one merchant's order with its lines, or a parent order with one such order for each merchant. */
export function orderWrite(checkout: Checkout, create_user: string, now = new Date()): Query {
  const { resultscModel: groups, AllDiscountOne, currAddress, depotAddress, delivery_time } = checkout
  const lines = groups.flatMap(({ subCh }) => subCh)
  const { regional_build_code, delivery_address, receive_name, contact_way, regional_name, regional_code } =
    (needsAddress(lines) && currAddress) || {}
  const receiver = { delivery_room_code: regional_build_code, delivery_address, receive_name, contact_way }
  const region = { regional_name, regional_code }
  const when = { delivery_date: checkout.delivery_date.split('-').map(Number).join('-'), delivery_time }

  const grantsOf = (choice?: Packet) =>
    choice && bringsGrant(choice) ? [makeDisRecord(choice, create_user, now)] : []
  const childrenOf = (group: Group) => [
    nestable(
      orderLines,
      group.subCh.map((line) => orderLine(line, depotAddress)),
      'order_code',
    ),
    ...grantsOf(discountOf(group)),
  ]
  const merchantOrder = (group: Group) => ({
    merchant_code: group.merchant_code,
    total_amount: twoDecimals(goodsTotalOf(group.subCh)),
    discount_amount: getDiscount(discountOf(group)),
    order_amount: totalOf(group),
    delivery_fee: hasMode(group.subCh, '配送') ? group.delivery_fee : '0',
    pack_charge: fenOf(packChargeOf(group)) ? packChargeOf(group) : '0',
    ...receiver,
    delivery_volume: group.volume,
    delivery_weight: group.weight,
    order_status: '待付款',
    delivery_mode: modesOf(group.subCh),
    replace_uid: '',
    tableware_number: '1',
    is_parent: '否',
    create_user,
    ...region,
    ...when,
    pay_method: '在线支付',
    remark: group.remark,
    child_data_list: childrenOf(group),
  })

  const only = groups.length === 1 ? groups[0] : undefined
  const children = only
    ? childrenOf(only)
    : [nestable(orders, groups.map(merchantOrder), 'parent_order_code')]
  const { sumModel, sumModela, sumModelb } = getSumMoney(groups, AllDiscountOne)
  const top = {
    merchant_code: groups.map(({ merchant_code }) => merchant_code).join(),
    total_amount: twoDecimals(goodsTotalOf(lines)),
    discount_amount: twoDecimals(sumOf(groups.map((group) => getDiscount(discountOf(group))))),
    kd_discount_amount: getDiscount(AllDiscountOne),
    order_amount: sumModel,
    delivery_fee: sumModela,
    pack_charge: sumModelb,
    ...receiver,
    delivery_volume: 0,
    delivery_weight: checkout.allWeight,
    ...when,
    delivery_mode: modesOf(lines),
    pay_method: '在线支付',
    order_status: '待付款',
    is_parent: only ? '否' : '是',
    ...region,
    create_user,
    child_data_list: [...children, ...grantsOf(AllDiscountOne)],
    remark: only?.remark,
  }
  return nestable(orders, [top])
}

/** Only goods for pickup get the depot: the buyer may have chosen it before switching back to delivery. */
function orderLine(line: CartLine, chosen?: Depot): OrderLine {
  const depot = line.delivery_mode === '自取' ? chosen : undefined
  return {
    goods_name: line.goods_name,
    goods_code: line.goods_code,
    depot_code: depot?.depot_code,
    depot_name: depot?.depot_name,
    goods_company: line.goods_company,
    goods_price: line.price,
    goods_amount: twoDecimals(line.price),
    number: line.number,
    total_amount: twoDecimals(costOf(line.price, line.number)),
    discount_amount: 0,
    kd_discount_amount: 0,
    property_name: line.property_name,
    type_code: '3',
    goods_type: line.goods_type,
    delivery_mode: line.delivery_mode,
    no_depot_explain: depot && '买家自提',
  }
}

function makeDisRecord({ coupon_code, coupon_serial_no }: Packet, pickup_user: string, now: Date): Query {
  const pickup_time = NewDate(2, now)
  return nestable('srv_rear_mall_coupon_grant', [
    { pickup_user, pickup_amount: '1', coupon_code, coupon_serial_no, used_flag: '否', pickup_time },
  ])
}

/** `add_col` is the column in which the server puts the `order_code` of the enclosing order. */
function nestable<Of extends Service, Data extends Row>(
  serviceName: Of,
  data: Written<Of, Data>[],
  add_col?: string,
): Query {
  const depend_keys = add_col ? [{ type: 'column' as const, depend_key: 'order_code', add_col }] : undefined
  return { ...adding(serviceName, data), condition: [], depend_keys }
}

const modesOf = (lines: CartLine[]) => [...new Set(lines.map(({ delivery_mode }) => delivery_mode))].join()
