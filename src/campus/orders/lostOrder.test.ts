import { expect, it } from 'vitest'
import type { Row } from '../../backend/records'
import { fakeApp, rows } from '../../testing/fakeApp'
import { findOrder } from './lostOrder'

const known = { create_user: 'S1', merchant_code: 'M1' }

it.each([
  ['finds an unpaid order of the same amount', {}, 7],
  ['ignores an order of another amount', { order_amount: 8 }, 'absent'],
  ['ignores a closed order', { order_status: '关闭' }, 'absent'],
  ['ignores an order that the server has named in the answer to another write', { id: 8 }, 'absent'],
  [
    'is unclear if the only equal order is paid: it may be an earlier one',
    { order_status: '待评价' },
    'unclear',
  ],
])('the search for an order without a response %s', async (_, changes, expected) => {
  const order = { id: 7, ...known, order_amount: '5.00', order_status: '待付款', ...changes }
  const create_time = new Date().toISOString()
  const { app } = fakeApp({ answer: () => rows({ ...order, create_time }) })
  const lost = { what: '', at: Date.now(), isRepeat: false, isOfAnother: ({ id }: Row) => id === 8 }
  const found = await findOrder(app.api, 'srv_rear_mall_order_basic', known, 5, lost)
  expect(typeof found === 'object' ? found.answer.ids![0]!.id : found).toBe(expected)
})
