// The shop orders that the demo school starts with. Those of T1001 cover most states.
import { day, numbered } from './area'
import { picture, type Icon } from './pictures'
import type { Row } from './query'

const pen = goods('G0003', '中性笔 0.5mm 12支装', 'pencil', 12.9, '盒')
const notebook = { ...goods('G0002', '线圈笔记本 A5', 'book', 12, '本'), goods_price: '15.00' }
const apples = goods('G0005', '红富士苹果', 'nutrition', 12.5, '斤')
const clip = goods('G0007', '回形针', 'attach', 0.29, '枚')
const water = goods('G0004', '天然矿泉水 550ml', 'water', 2, '瓶')
const umbrella = goods('G0006', '晴雨两用折叠伞', 'umbrella', 29.9, '把')
const shirt = goods('G0001', '校庆纪念T恤', 'shirt', 39, '件')
const oranges = goods('G0010', '赣南脐橙', 'sunny', 8.8, '斤')
const gift = { ...clip, goods_type: '赠品', goods_amount: '0.00' }
const iceCream = {
  ...goods('G0008', '香草冰淇淋', 'iceCream', 6.5, '支'),
  ...{ delivery_mode: '自取', depot_code: 'D01', depot_name: '商业街自提点' },
}

const teacher = { receive_name: '王老师', contact_way: '13800000001', delivery_address: '行政楼 305' }
const courier = { courier: 'PS0900', courier_name: '赵师傅', telephone: '13800009000' }
const supermarket = { merchant_code: 'M3001', merchant_name: '校园超市' }
const fruitShop = { merchant_code: 'M3102', merchant_name: '鲜果小站' }
const package_code = 'PK20240101'
/** The columns of a parcel that this courier is delivering. */
export const onItsWay = {
  ...{ package_code, ...courier },
  ...{ delivery_state: '配送中', delivery_type: '送货', evaluated_state: '未评价' },
}
const [firstParcel, secondParcel] = ['PC20240101', 'PC20240102']

export function sampleOrders() {
  const bought = [
    // Tests find the first orders by their ids, so new orders must come after them.
    order('T1001', 0, '待付款', '待付款', [{ ...notebook, number: 2 }, pen]),
    order('S2001', 0, '待付款', '待付款', [apples]),
    order('S2001', 0, '待付款', '待付款', [clip]),
    order('S2002', 0, '待付款', '待付款', [notebook]),
    order('T1001', 0, '待付款', '待付款', [{ ...water, number: 6 }]),
    order('T1001', -1, '准备中', '准备中', [umbrella, gift]),
    order('T1001', -1, '准备中', '待取货', [{ ...iceCream, number: 2 }]),
    order('T1001', -2, '已发货', '配送中', [
      { ...apples, number: 3, parcel_code: firstParcel },
      { ...water, number: 12, parcel_code: secondParcel },
    ]),
    order('T1001', -5, '待评价', '已签收', [{ ...pen, number: 2 }, gift]),
    order('T1001', -9, '已完成', '完成', [
      { ...shirt, property_name: '红,S', back_type: '只退款', back_state: '退款完成' },
      { ...shirt, property_name: '红,M', back_type: '退货退款', back_state: '被拒绝' },
      { ...notebook, back_type: '退货退款', back_state: '待审核' },
    ]),
    order('T1001', -12, '关闭', null, [{ ...notebook, number: 5 }]),
    order('S2002', -2, '准备中', '待取货', [{ ...iceCream, number: 3 }]),
    ...ofTwoMerchants(),
  ]
  const lines = bought.flatMap((one) => one.lines)
  const shipped = lines.filter(({ parcel_code }) => parcel_code)
  return {
    orders: bought.map((one) => one.order),
    lines,
    applications: lines.filter(({ back_state }) => back_state !== '未退货').map(applicationFor),
    packages: [
      {
        ...{ package_code, state: '配送中', rob_user: courier.courier, create_time: day(-1, '07:30') },
        ...{ depot_name: '校园超市库房', delivery_area: '行政楼' },
      },
    ],
    parcels: shipped.map(({ parcel_code, order_code, create_user, create_time }) => ({
      ...{ parcel_code, order_code, create_user, create_time, ...teacher, ...onItsWay },
    })),
    steps: shipped.flatMap(({ parcel_code }) => [
      { parcel_code, remark: '商品已出库，等待配送员取货', create_time: day(-1, '08:00') },
      { parcel_code, remark: '配送员赵师傅已取货，正在配送', create_time: day(-1, '08:30') },
    ]),
  }
}

function goods(
  goods_code: string,
  goods_name: string,
  icon: Icon,
  price: number,
  goods_company: string,
): Row {
  return {
    ...{
      goods_code,
      goods_name,
      goods_company,
      main_pictures: picture(icon, Number(goods_code.slice(1)) - 1),
      number: 1,
    },
    ...{ goods_type: '商品', goods_price: price.toFixed(2), goods_amount: price.toFixed(2) },
    ...{ delivery_mode: '配送', back_type: '未退单', back_state: '未退货' },
  }
}

function order(
  create_user: string,
  offset: number,
  order_status: string,
  state: string | null,
  items: Row[],
  merchant = supermarket,
) {
  const costOf = (item: Row) => Number(item.goods_amount) * Number(item.number)
  const amount = Number(items.reduce((sum, item) => sum + costOf(item), 0).toFixed(2))
  const order_code = `M2024${create_user}${Math.round(amount * 100)}`
  const { merchant_code, merchant_name } = merchant
  const shared = { order_code, merchant_code, create_user, create_time: day(offset, '09:40') }
  const { delivery_mode } = items[0]!
  return {
    order: {
      ...shared,
      ...(create_user === 'T1001' && delivery_mode === '配送' && teacher),
      ...{ merchant_name, order_status, delivery_mode, pay_method: '在线支付', is_parent: '否' },
      order_details: items
        .map((item) => `${item.goods_name} ${item.number} ${item.goods_company}`)
        .join('，'),
      pay_status: ['待付款', '关闭'].includes(order_status) ? '否' : '是',
      total_amount: amount,
      order_amount: amount,
    },
    lines: items.map((item, index): Row => ({
      ...{ ...shared, ...item, state },
      order_details_code: `${order_code}-${index + 1}`,
      total_amount: costOf(item).toFixed(2),
    })),
  }
}

/**
 * Returns a parent order with its merchants' orders. The buyer's balance is enough for the parent order, which a red
 * packet (coupon) reduces, but not for the sum of the merchants' orders.
 */
function ofTwoMerchants() {
  const delivery_fee = 2
  const [packet, create_user] = [3, 'S2002']
  const parts = [
    order(create_user, 0, '待付款', '待付款', [{ ...notebook }, pen], supermarket),
    order(create_user, 0, '待付款', '待付款', [{ ...oranges, number: 2 }], fruitShop),
  ]
  const receiver = { receive_name: '李娜', contact_way: '13800002002', delivery_address: '3号楼205室' }
  const order_code = `M2024${create_user}`
  for (const { order } of parts) {
    const order_amount = (order.total_amount + delivery_fee).toFixed(2)
    Object.assign(order, receiver, { parent_order_code: order_code, delivery_fee, order_amount })
  }
  const sum = (column: 'total_amount' | 'order_amount') =>
    parts.reduce((total, { order }) => total + Number(order[column]), 0)
  const whole = {
    ...parts[0]!.order,
    ...{ order_code, parent_order_code: null, is_parent: '是' },
    merchant_code: parts.map(({ order }) => order.merchant_code).join(),
    merchant_name: parts.map(({ order }) => order.merchant_name).join(),
    order_details: parts.map(({ order }) => order.order_details).join('，'),
    total_amount: sum('total_amount'),
    delivery_fee: delivery_fee * parts.length,
    kd_discount_amount: packet,
    order_amount: (sum('order_amount') - packet).toFixed(2),
  }
  return [{ order: whole, lines: [] }, ...parts]
}

function applicationFor(line: Row, index: number): Row {
  const { order_code, order_details_code, goods_code, goods_name, create_user } = line
  const outcomes: Row = { 退款完成: '完成', 被拒绝: '拒绝', 待审核: '商户审核' }
  return {
    ...{ order_code, order_details_code, goods_code, goods_name, create_user },
    apply_no: numbered('SH', index + 1),
    back_type: line.back_type === '只退款' ? '仅退款' : line.back_type,
    back_reasons: ['质量问题', '我不想买了', '其他原因'][index % 3],
    back_number: line.number,
    back_amount_apply: line.total_amount,
    proc_state: outcomes[String(line.back_state)],
    create_time: day(index - 7, '14:20'),
  }
}
