import { beforeEach, expect, test } from 'vitest'
import { day } from './area'
import { accountOf } from './bank'
import { dishOf, stallOf } from './canteen'
import type { Query, Row } from './query'
import { School } from './school'
import { schools } from './schools'
import { askerAt, where } from './testing'

const orders = 'srv_rear_order_info_basic'
const school = new School(schools[0])
beforeEach(() => school.reset())

const ask = askerAt(school)
const order = (order_no: string) => school.store.rows(orders).find((row) => row.order_no === order_no)!

test('sales are found if the date in the request has no leading zeros', () => {
  order('C20240003').create_time = '2020-03-01 11:50:00'
  const condition = where({ start_time: '2020-3-1 00:00:00', end_time: '2020-3-1 23:59:59' })
  const { data } = ask('M3001', 'select', { serviceName: `${orders}_analysis_select`, condition })
  expect(data).toMatchObject([{ dish_name: '番茄鸡蛋面', lunch_amount: 18, total_count: 2 }])
})

test('a payment by QR code shows the name of its stall, and is not listed as a meal to make', () => {
  const data = [{ pay_method: '扫码支付', merchant_no: 'M3001', order_no: 'W1', order_amount: 5 }]
  ask('S2002', 'commonAdd', { serviceName: orders, data })
  order('W1').order_status = '已付款'
  const among = (proc_data_type: string) => {
    const { data } = ask('M3001', 'select', { serviceName: `${orders}_select`, proc_data_type })
    return (data as Row[]).find(({ order_no }) => order_no === 'W1')
  }
  expect(among('待制作')).toBeUndefined()
  expect(among('完成')).toMatchObject({ merchant_name: '一食堂面馆' })
})

test('the tab "完成" shows finished orders, but in the list of refunds it shows the decided refunds', () => {
  order('C20240002').back_status = '拒绝退单' // it still waits to be picked up
  order('C20240003').back_status = '待退单' // it was picked up, and the refund is open
  const finished = (condition: Query['condition']) => {
    const { data } = ask('M3001', 'select', {
      serviceName: `${orders}_select`,
      proc_data_type: '完成',
      condition,
    })
    return (data as Row[]).map(({ order_no }) => order_no)
  }
  expect(finished([])).toEqual(['C20240003'])
  expect(finished([{ colName: 'back_status', ruleType: 'notnull' }])).toEqual(['C20240002'])
})

test('a stall whose owner has no account makes paid meals and grants refunds by itself', () => {
  const paid = { order_status: '待制作', pay_time: day(-1, '12:00') }
  Object.assign(order('C20240001'), { ...paid, merchant_no: 'M3201' })
  Object.assign(order('C20240002'), paid)
  const balance = () => accountOf(school, 'user_number', 'S2001')!.balance
  const before = balance()
  const read = () => ask('S2001', 'select', { serviceName: `${orders}_select` })
  read()
  expect([order('C20240001'), order('C20240002')].map((row) => row.order_status)).toEqual([
    '待领餐',
    '待制作',
  ])
  order('C20240001').back_status = '待退单'
  read()
  expect(order('C20240001').order_status).toBe('已退单')
  expect(balance()).toBe(before + 12)
})

test('a collected meal stays collected if a second phone at the stall reports it as ready', () => {
  for (const order_no of ['C20240003', 'C20240006']) {
    const condition = where({ order_no })
    ask('M3001', 'commonUpdate', { serviceName: orders, condition, data: [{ order_status: '待领餐' }] })
  }
  expect([order('C20240003'), order('C20240006')].map((row) => row.order_status)).toEqual([
    '待评价',
    '待领餐',
  ])
})

test('a stall can refuse a refund even after the guest has collected and rated the meal', () => {
  Object.assign(order('C20240003'), { order_status: '已完成', back_status: '待退单' })
  const condition = where({ order_no: 'C20240003' })
  ask('M3001', 'commonUpdate', { serviceName: orders, condition, data: [{ back_status: '拒绝退单' }] })
  expect(order('C20240003').back_status).toBe('拒绝退单')
})

test.each([
  ['takes the order', {}, {}, undefined],
  ['refuses the order if the dish was withdrawn', { supply_state: '下架' }, {}, '番茄鸡蛋面已下架'],
  ['refuses the order if it has closed', {}, { merchant_state: '停止' }, '该商户已停止营业'],
])('for a dish in the cart, a stall %s', (_, dish, stall, refusal) => {
  const line = { dish_no: 'CY0002', dish_number: 1 }
  const { resultCode } = ask('S2002', 'commonAdd', { serviceName: 'srv_rear_order_cart_info', data: [line] })
  Object.assign(dishOf(school, 'CY0002')!, dish)
  Object.assign(stallOf(school, 'M3001')!, stall)
  const place = () => ask('S2002', 'commonAdd', { serviceName: orders, data: [{ cart_id: resultCode }] })
  if (refusal) expect(place).toThrow(refusal)
  else expect(place()).toMatchObject({ state: 'SUCCESS' })
})

test('dishes stand in the order of their numbers, and those without a number last', () => {
  const add = (dish_name: string, dish_seq: string | null) =>
    ask('M3001', 'commonAdd', {
      serviceName: 'srv_rear_order_merchant_dishes',
      data: [{ dish_name, dish_seq, merchant_no: 'M3001', dish_type: '新品' }],
    })
  add('无号', null)
  add('二号', '2')
  add('十号', '10')
  add('零号', '0')
  const condition = where({ dish_type: '新品' })
  const { data } = ask('M3001', 'select', { serviceName: 'srv_rear_order_merchant_dishes_select', condition })
  expect((data as Row[]).map(({ dish_name }) => dish_name)).toEqual(['零号', '二号', '十号', '无号'])
})
