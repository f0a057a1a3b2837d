// Helpers that the shop's goods, carts and orders share: the stock, and a buyer's red packets (coupons).
import type { Row } from './query'
import type { School } from './school'

export const merchantOf = (school: School, code: unknown) =>
  school.store.rows('srv_rear_mall_merchant_info').find((row) => row.merchant_code === code)

export const goodsOf = (school: School, code: unknown) =>
  school.store.rows('srv_rear_mall_goods_info').find((row) => row.goods_code === code)

/** Returns the row with the price and stock of a cart or order line: its property combination, or else its goods. */
export function variantOf(school: School, { goods_code, property_name }: Row): Row | undefined {
  const combinations = school.store.rows('srv_rear_mall_goods_property')
  const chosen = combinations.find(
    (row) => row.goods_code === goods_code && row.property_name === property_name,
  )
  return chosen ?? goodsOf(school, goods_code)
}

/** Returns the order itself, or the merchants' orders below a parent order. */
export function merchantOrdersOf(school: School, order: Row): Row[] {
  if (order.is_parent !== '是') return [order]
  const orders = school.store.rows('srv_rear_mall_order_basic')
  return orders.filter((row) => row.parent_order_code === order.order_code)
}

/**
 * Returns how many pieces are still for sale. An order reserves its pieces until they leave the stock or the order is
 * closed.
 */
export function unorderedOf(school: School, line: Row): number {
  const orders = school.store.rows('srv_rear_mall_order_basic').filter(isHolding)
  const held = orders
    .flatMap((order) => linesOf(school, order))
    .filter((other) => variantOf(school, other) === variantOf(school, line))
  return held.reduce(
    (left, { number }) => left - Number(number),
    Number(variantOf(school, line)?.supply_number),
  )
}

const isHolding = ({ order_status, is_booked_out }: Row) =>
  order_status === '待付款' || is_booked_out === false

/** Returns the pack charge for cart or order lines. Goods with the same charge share packs. */
export function packChargeOf(lines: Row[]): number {
  return [...new Set(lines.map((line) => Number(line.pack_charge)))].reduce((sum, charge) => {
    const packed = lines.filter((line) => Number(line.pack_charge) === charge)
    const packs = packed.reduce(
      (count, line) => count + Number(line.mixed_coefficient) * Number(line.number),
      0,
    )
    return sum + charge * Math.ceil(Number(packs.toFixed(6)))
  }, 0)
}

const packets = 'srv_rear_mall_coupon_grant'

export function usablePacketsOf(school: School, user_number: unknown): Row[] {
  return school.store
    .rows(packets)
    .filter((row) => row.pickup_user === user_number && row.used_flag === '否' && row.is_expired === '否')
}

/** Makes red packets of an order usable: those spent on it ("是"), or those that the buyer gets with it ("待付款"). */
export function freePackets(school: School, { order_code }: Row, used_flag: '是' | '待付款') {
  for (const packet of school.store.rows(packets)) {
    if (packet.order_code === order_code && packet.used_flag === used_flag) packet.used_flag = '否'
  }
}

/** Returns whether the user is the buyer, the merchant or the courier of an order. */
export function isPartyOf(order: Row, user: Row, school: School): boolean {
  const owners = [order.create_user, merchantOf(school, order.merchant_code)?.merchant_uid]
  return owners.includes(user.user_number) || isCarrierOf(order, user, school)
}

/** Returns whether the user delivers an order. The buyer can confirm the delivery on this courier's phone. */
export function isCarrierOf({ order_code }: Row, { user_number }: Row, { store }: School): boolean {
  const carried = store
    .rows('srv_rear_mall_delivery_parcel_package')
    .filter((bundle) => bundle.user_number === user_number)
    .map(({ package_code }) => package_code)
  return store
    .rows('srv_rear_mall_delivery_parcel')
    .some((row) => row.order_code === order_code && carried.includes(row.package_code))
}

export const courierOf = ({ store }: School, { user_number }: Row) =>
  store
    .rows('srv_rear_mall_delivery_courier')
    .find((row) => row.user_number === user_number && row.state === '正常')

export const linesOf = (school: School, { order_code }: Row) =>
  school.store.rows('srv_rear_mall_order_details').filter((line) => line.order_code === order_code)

export const isToPickUp = ({ state, delivery_mode }: Row) => state === '待取货' && delivery_mode === '自取'

/** Sets the states of paid lines. No merchant works at the demo school, so goods for self-pickup are ready at once. */
export function prepareLines(school: School, order: Row) {
  for (const line of linesOf(school, order)) {
    const states: Row = { 堂食: '已签收', 自取: '待取货' }
    line.state = states[String(line.delivery_mode)] ?? '准备中'
  }
}
