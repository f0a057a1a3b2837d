import { expect, it } from 'vitest'
import type { Row } from '../../backend/records'
import { fakeApp } from '../../testing/fakeApp'
import { OrderService } from './OrderService'

it.each<[Row | undefined, string, boolean]>([
  [{ merchant_no: 'T1', order_status: '待领餐' }, '领餐成功!', true],
  [{ merchant_no: 'T1', order_status: '待评价', withdrawal_time: '12:05' }, '这份餐已经领取 12:05', false],
  [{ merchant_no: 'T1', order_status: '已完成' }, '这份餐已经领取', false],
  [{ merchant_no: 'T1', order_status: '待付款' }, '订单状态:待付款,不能领餐', false],
  [{ merchant_no: 'T1', order_status: '已退单' }, '订单状态:已退单,不能领餐', false],
  [{ merchant_no: 'M9', order_status: '待领餐' }, '请确认您是否为当前订单的商家!', false],
  [{ state: 'FAILURE' }, '订单信息异常,请稍候再试!', false],
  [undefined, '订单信息异常,请稍候再试!', false],
])('after a scan of the order %j, shows "%s"', async (order, text, isWritten) => {
  const { app, toasts, written } = fakeApp({
    answer: ({ queryMethod }) => (queryMethod === 'selectOne' ? order : { state: 'SUCCESS' }),
  })
  await new OrderService(app.api, app.stored).scanGetMealOrder('C1')
  expect(toasts).toEqual([text])
  expect(written('srv_rear_order_info_basic')).toHaveLength(Number(isWritten))
})

it.each([
  [{ state: 'FAILURE' }, '领餐失败!'],
  [undefined, '没有收到答复，请先查看是否已经提交'],
])('if the server answers a pickup with %j, shows "%s"', async (answer, text) => {
  const { app, toasts } = fakeApp({ answer: () => answer })
  await new OrderService(app.api, app.stored).updaeLingCanStatus('C1')
  expect(toasts).toEqual([text])
})
