// The payments, refunds and red packets (coupons) of shop orders.
import { beforeEach, expect, onTestFinished, test, vi } from 'vitest'
import { day, type Ask } from './area'
import { markPaid } from './bank'
import { freePackets, linesOf, unorderedOf, usablePacketsOf } from './mall'
import type { Row } from './query'
import { School } from './school'
import { schools } from './schools'
import { askerAt, where } from './testing'

const [orders, lines] = ['srv_rear_mall_order_basic', 'srv_rear_mall_order_details']
const school = new School(schools[0])
const ask = askerAt(school)
beforeEach(() => school.reset())

const balance = () =>
  Number(school.store.rows('bank_accounts').find(({ user_number }) => user_number === 'T1001')!.balance)

/** Places an order for 王老师, with 5 yuan off at the shop, 3 off the whole, 2 for the delivery, and a red packet for later. */
function order(goods: Record<string, number>): Row {
  const prices: Record<string, number> = { G0002: 12, G0003: 12.9 }
  const data = Object.entries(goods).map(([goods_code, number]) => {
    const total_amount = (prices[goods_code]! * number).toFixed(2)
    return { goods_code, number, total_amount, delivery_mode: '配送' }
  })
  const total_amount = data.reduce((sum, line) => sum + Number(line.total_amount), 0)
  const depend_keys = [{ depend_key: 'order_code', add_col: 'order_code' }]
  const gift = { pickup_user: 'T1001', coupon_code: 'C0004', used_flag: '否' }
  const made = {
    ...{ merchant_code: 'M3001', order_status: '待付款', total_amount, order_amount: total_amount - 8 + 2 },
    ...{ discount_amount: '5.00', kd_discount_amount: 3 },
    child_data_list: [
      { serviceName: lines, interfaceName: 'add', depend_keys, data },
      { serviceName: 'srv_rear_mall_coupon_grant', interfaceName: 'add', data: [gift] },
    ],
  }
  ask('T1001', 'commonAdd', { serviceName: orders, data: [made] })
  return school.store.rows(orders).at(-1)!
}

/** Applies for a refund or another after-sale service, and approves it. */
function grant(line: Row, back_type: string) {
  const { order_details_code, total_amount } = line
  const { proc_instance_no } = ask('T1001', 'startProc', {
    serviceName: 'srv_rear_mall_order_service',
    proc_name: 'proc-rear-mall-order-service',
    data: { order_details_code, back_type, back_amount_apply: total_amount },
  })
  ask('T1002', 'approval', { proc_instance_no, data: { proc_result: 'pass' } })
}

test.each([
  [{ G0002: 5 }, [52]],
  [{ G0002: 4, G0003: 1 }, [41.68, 11.2]],
])('refunds for all lines of %j are %j, and never more than was paid', (goods, amounts) => {
  const bought = order(goods)
  markPaid(school, bought)
  const returned = school.store
    .rows(lines)
    .filter((line) => line.order_code === bought.order_code)
    .map((line) => {
      const before = balance()
      grant(line, '仅退款')
      return Number((balance() - before).toFixed(2))
    })
  expect(returned).toEqual(amounts)
})

test('a cancelled order returns its red packets, and only a paid order brings a new one, until it is refunded', () => {
  const usable = () => usablePacketsOf(school, 'T1001').map(({ coupon_name }) => coupon_name)
  const before = usable()
  const { id } = order({ G0002: 5 })
  expect(usable()).toEqual(['满20减2'])
  ask('T1001', 'commonUpdate', {
    serviceName: orders,
    condition: where({ id }),
    data: { order_status: '关闭' },
  })
  expect(usable()).toEqual(before)
  const bought = order({ G0002: 5 })
  markPaid(school, bought)
  expect(usable()).toEqual(['满20减2', '下单赠3元红包'])
  const another = { order_code: 'M1' }
  Object.assign(usablePacketsOf(school, 'T1001')[1]!, another, { used_flag: '是' })
  grant(linesOf(school, bought)[0]!, '仅退款')
  freePackets(school, another, '是') // the buyer cancels the order on which the new packet was spent
  expect(usable()).toEqual(['满20减2'])
})

test('M10: a gift is also lost if its order was rated before the refund', () => {
  const bought = order({ G0002: 5 })
  markPaid(school, bought)
  bought.order_status = '已完成'
  grant(linesOf(school, bought)[0]!, '退货退款')
  expect(usablePacketsOf(school, 'T1001').map(({ coupon_name }) => coupon_name)).toEqual(['满20减2'])
  expect(bought.order_status).toBe('已完成')
})

test('M10: a platform packet of the kind "优惠券", which a row of the order names, is used up and lowers the amount', () => {
  const packets = 'srv_rear_mall_coupon_grant'
  const named = { pickup_user: 'T1001', coupon_code: 'C0003', coupon_serial_no: 'HB0003', used_flag: '否' }
  const child_data_list = [
    { serviceName: lines, interfaceName: 'add', data: [{ goods_code: 'G0002', number: 1 }] },
    { serviceName: packets, interfaceName: 'add', data: [named] },
  ]
  const amounts = { total_amount: 12, kd_discount_amount: 0, order_amount: 9 }
  const buy = () =>
    ask('T1001', 'commonAdd', {
      serviceName: orders,
      data: [{ merchant_code: 'M3001', ...amounts, child_data_list }],
    })
  buy()
  const isNamed = (row: Row) => row.coupon_serial_no === named.coupon_serial_no
  expect(school.store.rows(packets).filter(isNamed)).toMatchObject([{ used_flag: '是', face_value: 3 }])
  expect(buy).toThrow('金额')
})

test('an order that was not paid for a day is closed, and no longer holds its goods', () => {
  const left = () => unorderedOf(school, { goods_code: 'G0002' })
  const before = left()
  const bought = order({ G0002: 5 })
  expect(left()).toBe(before - 5)
  bought.create_time = day(-2)
  ask('T1001', 'select', { serviceName: `${orders}_select` })
  expect([bought.order_status, left()]).toEqual(['关闭', before])
})

test('an application for a refund is approved half a minute later', () => {
  vi.useFakeTimers()
  onTestFinished(() => void vi.useRealTimers())
  const bought = order({ G0002: 5 })
  markPaid(school, bought)
  const before = balance()
  const [{ order_details_code }] = linesOf(school, bought) as [Row]
  ask('T1001', 'startProc', {
    serviceName: 'srv_rear_mall_order_service',
    proc_name: 'proc-rear-mall-order-service',
    data: { order_details_code, back_type: '仅退款', back_amount_apply: 60 },
  })
  vi.advanceTimersByTime(30_000)
  expect(balance() - before).toBeCloseTo(52)
})

test('a paid order that is cancelled before it is shipped is refunded half a minute later, and only once', () => {
  vi.useFakeTimers()
  onTestFinished(() => void vi.useRealTimers())
  const bought = order({ G0002: 5 })
  const condition = where({ order_code: bought.order_code })
  const change = (data: Row) => () => ask('T1001', 'commonUpdate', { serviceName: lines, condition, data })
  const cancel = change({ back_state: '待退款' })
  const [{ order_details_code }] = linesOf(school, bought) as [Row]
  const apply = () =>
    ask('T1001', 'startProc', {
      serviceName: 'srv_rear_mall_order_service',
      proc_name: 'proc-rear-mall-order-service',
      data: { order_details_code, back_type: '仅退款', back_amount_apply: 52 },
    })
  for (const early of [cancel, apply]) expect(early).toThrow('待付款')
  markPaid(school, bought)
  const before = balance()
  cancel()
  expect(change({ state: '准备中' })).toThrow('权限') // the rollback must not restore the goods as not yet refunded
  vi.advanceTimersByTime(30_000)
  expect(balance() - before).toBeCloseTo(52)
  expect(ask('T1001', 'select', { serviceName: `${lines}_select`, condition }).data).toMatchObject([
    { back_state: '退款完成', back_amount: '52.00' },
  ])
  for (const again of [cancel, apply]) expect(again).toThrow('已经退款')
  expect(balance() - before).toBeCloseTo(52)
})

test.each([
  ['维修', 0, '准备中'],
  ['退换货', 0, '准备中'],
  ['仅退款', 52, '关闭'],
])('"%s" for a whole order refunds %d yuan, and leaves it in the state "%s"', (type, yuan, state) => {
  const bought = order({ G0002: 5 })
  markPaid(school, bought)
  const before = balance()
  grant(linesOf(school, bought)[0]!, type)
  expect([balance() - before, bought.order_status]).toEqual([yuan, state])
})

test('if some goods are refunded before shipping, the parcel with the others completes the order', () => {
  vi.useFakeTimers()
  onTestFinished(() => void vi.useRealTimers())
  const bought = order({ G0002: 4, G0003: 1 })
  markPaid(school, bought)
  grant(linesOf(school, bought)[0]!, '仅退款')
  vi.advanceTimersByTime(5 * 60_000)
  const condition = where({ order_code: bought.order_code })
  const { data } = ask('T1001', 'select', { serviceName: `${lines}_select`, condition })
  const marks = (data as Row[]).map(({ is_complete }) => is_complete)
  expect([bought.order_status, marks]).toEqual(['已发货', [0, 1]])
})

test.each([
  [1, '已发货', '配送中'],
  [2, '关闭', '已退库'],
])('after refunds of %d of 2 goods the order is %s, the parcel %s', (count, order_status, delivery_state) => {
  vi.useFakeTimers()
  onTestFinished(() => void vi.useRealTimers())
  const bought = order({ G0002: 4, G0003: 1 })
  markPaid(school, bought)
  vi.advanceTimersByTime(5 * 60_000)
  const groups = () =>
    ask('T1001', 'select', {
      serviceName: 'srv_rear_mall_order_details_parcel_select',
      condition: where({ order_code: bought.order_code }),
    }).data
  expect(groups()).toMatchObject([{ delivery_state: '配送中' }])
  for (const line of linesOf(school, bought).slice(0, count)) grant(line, '仅退款')
  expect(groups()).toMatchObject([{ delivery_state }])
  expect(bought.order_status).toBe(order_status)
})

test('a WeChat payment is refunded if its order was closed in the meantime', () => {
  const { order_code } = Object.assign(order({ G0002: 5 }), { order_status: '关闭' })
  const paid = { prepay_id: 'wx1', out_trade_no: order_code, total_fee: '5200', type: 'o2o' }
  school.store.rows('wechat_orders').push({ ...paid, user_number: 'T1001', noticed: true })
  const before = balance()
  school.paths.get('/anonymous/wechat/notify')!({ query: paid, school } as unknown as Ask)
  expect(balance()).toBe(before + 52)
})
