import { expect, it } from 'vitest'
import type { Row } from '../../backend/records'
import { fakeApp, refusal, rows } from '../../testing/fakeApp'
import { distributionManageList } from './console'
import { CourierEvaluate } from './CourierEvaluate'
import { badgeOf, couriers, entriesOf, packages, parcels, receiptOf } from './parcels'

it.each([
  [[1], 'A'],
  [[null], 'A'],
  [[0], undefined],
  [['0'], undefined],
  [[''], undefined],
  [[1, 0, 1], 'A,C'],
  [[0, ''], undefined],
])('a receipt with the marks %j completes the orders %s', (marks, completed) => {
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

it('stores an evaluation once, however often the parcel update is refused', async () => {
  const { open, written, toasts } = fakeApp({
    answer: ({ serviceName }) => (serviceName === parcels ? refusal('请重试') : rows()),
  })
  const screen = await open(CourierEvaluate, { courier: 'C1', parcel_code: 'PC1' })
  screen.star3 = 4
  await screen.adddata()
  await screen.adddata()
  expect(written('srv_rear_mall_evaluated_delivery')).toHaveLength(1)
  expect(written(parcels)).toHaveLength(2)
  expect(toasts).toEqual(['请重试', '请重试'])
})

it('reads no package for somebody without a courier code', async () => {
  const { open, asked } = fakeApp({ answer: { [`${couriers}_select`]: rows({ gender: '男' }) } })
  const screen = await open(distributionManageList)
  await screen.onActionClick('resultsd')
  expect(asked.map(({ serviceName }) => serviceName)).toEqual([`${couriers}_select`])
})

it('tells of a refused grab, and leaves the list as it is', async () => {
  const { open, seen } = fakeApp({
    answer: {
      [`${couriers}_select`]: rows({ courier: 'C1', gender: '男', delivery_state: '上班' }),
      [`${packages}_select`]: rows({ package_code: 'P1' }),
      [packages]: refusal('已被抢'),
    },
  })
  const screen = await open(distributionManageList)
  await screen.onActionClick('cancelOrderTip', screen.list!.rows[0])
  expect(seen).toEqual(['抢单失败!'])
  expect(screen.list!.rows).toHaveLength(1)
})
