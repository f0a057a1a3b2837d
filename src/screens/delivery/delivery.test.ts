import { expect, it, onTestFinished, vi } from 'vitest'
import { orderLines, orders } from '../../campus/orders/orders'
import { walletOf } from '../../campus/wallet/service'
import type { Row } from '../../backend/records'
import { fakeApp, hold, refusal, rows, settled } from '../../testing/fakeApp'
import { pickRecord } from '../../runtime/pickers'
import { distributionApplyAdd } from './application'
import { distributionManageList } from './console'
import { CourierEvaluate } from './CourierEvaluate'
import { badgeOf, couriers, entriesOf, packages, parcels, receiptOf, steps } from './parcels'
import { wageInfoList } from './pay'
import { waybillBasicDetail } from './waybill'

const evaluations = 'srv_rear_mall_evaluated_delivery'

it.each([
  [[1], 'A'],
  [[null], 'A'],
  [[0], undefined],
  [['0'], undefined],
  [[''], undefined],
  [[1, 0, 1], 'A,C'],
  [[0, ''], undefined],
])('a receipt for lines with is_complete %j completes the orders %s', (marks, completed) => {
  const lines = marks.map((is_complete, index) => ({ order_code: 'ABC'[index], is_complete }))
  const entries = entriesOf(lines.map(({ order_code }) => order_code).join(), lines)
  const [step] = receiptOf({ parcel_code: 'PC1' }, entries).data as Row[]
  const named = (step!.child_data_list as Row[]).map(({ condition }) => condition[0]?.value)
  expect(named).toEqual(completed ? [undefined, completed, undefined] : [undefined, undefined])
})

it.each([
  ['已签收', '待评价', '评价'],
  ['已签收', '未评价', undefined],
  ['配送中', '待评价', undefined],
  ['配送中', '已评价', '查看'],
])('a parcel that is %s and %s has the badge %s', (delivery_state, evaluated_state, badge) => {
  expect(badgeOf({ delivery_state, evaluated_state })).toBe(badge)
})

it('an application for another person contains the number and the phone of that person', async () => {
  const { open } = fakeApp({
    user: { user_number: 'S1', user_disp: '张三', mobile: '131' },
    replies: { modal: [{ user_number: 'S2', user_disp: '李四', mobile: '132' }] },
  })
  const screen = await open(distributionApplyAdd)
  await pickRecord(screen.field('courier_name'))
  expect(screen.record).toMatchObject({ courier_name: 'S2', user_number: 'S2', telephone: '132' })
})

it('reads the name of a courier without the addresses of other receivers', async () => {
  const { open, asked } = fakeApp()
  await open(CourierEvaluate, { courier: 'C1', parcel_code: 'PC1' })
  expect(asked).toMatchObject([{ colNames: ['courier_name', 'img_no'], page: { pageNo: 1, rownumber: 1 } }])
})

it('sends only the parcel update if the evaluation was stored before the form was reopened', async () => {
  const marks = [refusal('请重试'), rows()]
  const { open, written, seen } = fakeApp({
    answer: { [parcels]: () => marks.shift(), [evaluations]: rows(), [`${parcels}_select`]: rows() },
  })
  const parcel = { courier: 'C1', parcel_code: 'PC1' }
  const screen = await open(CourierEvaluate, parcel)
  screen.star3 = 4
  await screen.adddata()
  await (await open(CourierEvaluate, parcel)).adddata()
  expect([written(evaluations).length, written(parcels).length]).toEqual([1, 2])
  expect(seen).toEqual(['请重试', '评价成功！', 'closed'])
})

it('stores an evaluation once, however often the parcel update is refused', async () => {
  const { open, written, toasts } = fakeApp({
    answer: ({ serviceName }) => (serviceName === parcels ? refusal('请重试') : rows()),
  })
  const screen = await open(CourierEvaluate, { courier: 'C1', parcel_code: 'PC1' })
  screen.star3 = 4
  await screen.adddata()
  await screen.adddata()
  expect(written(evaluations)).toHaveLength(1)
  expect(written(parcels)).toHaveLength(2)
  expect(toasts).toEqual(['请重试', '请重试'])
})

it.each([
  ['is not sent again if it was stored', rows({ service_score: 4 }), 1, 1],
  ['is sent again if it was not stored', rows(), 2, 0],
  ['is not sent again if the search for it gets no response', undefined, 1, 0],
  ['is sent again if the search for it is refused and the user agrees', refusal('无权查看'), 2, 0],
])('an evaluation without a response, repeated the next day, %s', async (_, stored, adds, updates) => {
  vi.useFakeTimers({ toFake: ['Date'] })
  onTestFinished(() => void vi.useRealTimers())
  const { open, written } = fakeApp({ answer: { [`${evaluations}_select`]: stored, [parcels]: rows() } })
  const screen = await open(CourierEvaluate, { courier: 'C1', parcel_code: 'PC1' })
  screen.star3 = 4
  await screen.adddata()
  vi.setSystemTime(Date.now() + 24 * 60 * 60 * 1000)
  if (!screen.isOver) await screen.adddata()
  expect([written(evaluations).length, written(parcels).length]).toEqual([adds, updates])
})

it.each([
  [{ state: 'SUCCESS' }, '操作成功', '已签收'],
  [refusal('该包裹已经签收'), '该包裹已经签收', '配送中'],
  [undefined, '没有收到答复，请稍候再试', '配送中'],
])('a receipt waits for the order lines and is sent once (response %j)', async (answer, told, state) => {
  const { open, held, written, seen } = fakeApp({
    answer: {
      [`${parcels}_select`]: rows({ parcel_code: 'PC1', order_code: 'A', delivery_state: '配送中' }),
      [`${orderLines}_select`]: hold,
      [steps]: hold,
    },
  })
  const screen = await open(waybillBasicDetail, { parcel_code: 'PC1' })
  await screen.receiptConfirm()
  await held[0]!.release(rows({ order_code: 'A', is_complete: 1 }))
  void screen.receiptConfirm()
  void screen.receiptConfirm()
  await settled()
  await held[1]!.release(answer)
  expect(written(steps).map(({ child_data_list }) => child_data_list.length)).toEqual([3])
  expect(seen).toContain(told)
  expect(screen.parcel.value!.delivery_state).toBe(state)
})

it('a receipt first repeats a failed read of the order lines, so that their order is completed', async () => {
  const lines = [undefined, undefined, rows({ order_code: 'A', is_complete: 1 })]
  const { open, written, toasts } = fakeApp({
    answer: {
      [`${parcels}_select`]: rows({ parcel_code: 'PC1', order_code: 'A' }),
      [`${orderLines}_select`]: () => lines.shift(),
    },
  })
  const screen = await open(waybillBasicDetail, { parcel_code: 'PC1' })
  await screen.receiptConfirm()
  expect([written(steps), toasts]).toEqual([[], ['没有收到答复，请稍候再试']])
  await screen.receiptConfirm()
  expect(written(steps)[0]!.child_data_list[1].data).toEqual([{ order_status: '待评价' }])
})

it('a receipt is not sent again if its response got lost, and completes the orders of all pages', async () => {
  const parcel = { parcel_code: 'PC1', order_code: 'A,B', delivery_state: '配送中' }
  const page = (pageNo: number) => ({ pageNo, rownumber: 1, total: 2 })
  const { open, written, opened } = fakeApp({
    answer: {
      [`${parcels}_select`]: () => rows({ ...parcel }),
      [`${orderLines}_select`]: ({ page: asked }) => ({
        ...rows({ order_code: asked!.pageNo === 1 ? 'A' : 'B', is_complete: 1 }),
        page: page(asked!.pageNo),
      }),
      [steps]: () => void (parcel.delivery_state = '已签收'),
    },
  })
  const screen = await open(waybillBasicDetail, { parcel_code: 'PC1' })
  await screen.receiptConfirm()
  expect(written(steps)).toHaveLength(1)
  expect(written(steps)[0]!.child_data_list[1].condition[0].value).toBe('A,B')
  expect(opened.map(([name]) => name)).toEqual(['centerEvaluationList'])
})

it('does not offer a paid order for payment again, even if its new state could not be read', async () => {
  const answers = [rows({ id: 7, order_code: 'A', order_status: '待付款' })]
  const { app, open } = fakeApp({
    answer: {
      [`${parcels}_select`]: rows({ parcel_code: 'PC1', order_code: 'A' }),
      [`${orders}_select`]: () => answers.shift(),
      [`${orderLines}_select`]: rows(),
    },
  })
  const paid = new Set<unknown>()
  vi.spyOn(walletOf(app), 'hasPaid').mockImplementation((id) => paid.has(id))
  vi.spyOn(walletOf(app), 'order_Payment').mockImplementation(
    async (order: Row) => void paid.add(order.orderId),
  )
  const screen = await open(waybillBasicDetail, { parcel_code: 'PC1' })
  await screen._orderPay(screen.unpaidOrder('A')!)
  expect(screen.unpaidOrder('A')).toBeUndefined()
})

it('pull-to-refresh closes the filter form, which has hidden the wages', async () => {
  const screen = await fakeApp().open(wageInfoList)
  await screen.onActionClick('filter')
  await screen.refreshLoaders()
  expect(screen.showFilter).toBe(false)
})

it('reads no packages for a user without a courier code', async () => {
  const { open, asked } = fakeApp({ answer: { [`${couriers}_select`]: rows({ gender: '男' }) } })
  const screen = await open(distributionManageList)
  await screen.onActionClick('resultsd')
  expect(asked.map(({ serviceName }) => serviceName)).toEqual([`${couriers}_select`])
})

it.each([
  ['a refused grab', refusal('已被抢'), rows(), '抢单失败!已被抢'],
  ['a grab whose response got lost', undefined, rows({ package_code: 'P1' }), '抢单成功'],
  ['a grab that never arrived', undefined, rows(), '没有收到答复，请稍候再试'],
])('after %s, the courier sees whether they have the package', async (_, answer, own, told) => {
  const { open, seen, asked } = fakeApp({
    answer: {
      [`${couriers}_select`]: rows({ courier: 'C1', gender: '男', delivery_state: '上班' }),
      [`${packages}_select`]: ({ condition }) =>
        condition!.some(({ colName }) => colName === 'rob_user') ? own : rows({ package_code: 'P1' }),
      [`${parcels}_select`]: rows(),
      srv_rear_mall_quantity_goods_select: rows(),
      [packages]: answer,
    },
  })
  const screen = await open(distributionManageList)
  await screen.onActionClick('cancelOrderTip', screen.list!.rows[0])
  expect(seen).toEqual([told])
  expect(asked.filter(({ serviceName }) => serviceName === `${couriers}_select`)).toHaveLength(2)
})

it('keeps the scroll position when a package on the second page is grabbed', async () => {
  const waiting = [...Array(25).keys()].map((id) => ({ id, package_code: `P${id}` }))
  const { open } = fakeApp({
    answer: {
      [`${couriers}_select`]: rows({ courier: 'C1', gender: '男', delivery_state: '上班' }),
      [`${packages}_select`]: ({ page }) => {
        const { pageNo, rownumber } = page!
        return {
          data: waiting.slice((pageNo - 1) * rownumber, pageNo * rownumber),
          page: { total: waiting.length },
        }
      },
      [`${parcels}_select`]: rows(),
      srv_rear_mall_quantity_goods_select: rows(),
      [packages]: () => {
        waiting.splice(15, 1)
        return rows()
      },
    },
  })
  const screen = await open(distributionManageList)
  await screen.list!.more()
  await screen.onActionClick('cancelOrderTip', screen.list!.rows[15])
  expect(screen.list!.rows.map(({ id }) => id)).toEqual(waiting.slice(0, 20).map(({ id }) => id))
})

it.each([
  [refusal(), '配送员状态更新失败！', '上班'],
  [undefined, '没有收到答复，请先查看是否已经提交', '下班'],
])('going off duty with the response %j shows %s and the state %s', async (answer, told, title) => {
  const courier = { courier: 'C1', delivery_state: '上班' }
  const { open, seen } = fakeApp({
    answer: {
      [`${couriers}_select`]: () => rows({ ...courier }),
      srv_rear_mall_quantity_goods_select: rows(),
      [`${packages}_select`]: rows(),
      [couriers]: () => {
        if (!answer) courier.delivery_state = '下班'
        return answer
      },
    },
  })
  const screen = await open(distributionManageList)
  await screen.onActionClick('offDuty')
  expect([seen, screen.mainModel.delivery_state]).toEqual([[told], title])
})

it('a courier who taps "off duty" and then "on duty" stays on duty, even if the first request is slow', async () => {
  const courier = { courier: 'C1', delivery_state: '上班' }
  const { open, held } = fakeApp({
    answer: {
      [`${couriers}_select`]: () => rows({ ...courier }),
      srv_rear_mall_quantity_goods_select: rows(),
      [`${packages}_select`]: rows(),
      [couriers]: () => hold,
    },
  })
  const screen = await open(distributionManageList)
  const taps = [screen.onActionClick('offDuty'), screen.onActionClick('onDuty')]
  await settled()
  while (held.length) {
    const { query, release } = held.pop()! // on a slow network the first arrives last
    Object.assign(courier, (query.data as Row[])[0])
    await release(rows())
  }
  await Promise.all(taps)
  expect([courier.delivery_state, screen.mainModel.delivery_state]).toEqual(['上班', '上班'])
})
