import { expect, onTestFinished, test, vi } from 'vitest'
import type { Query } from './query'
import { School } from './school'
import { schools } from './schools'
import { askerAt, where } from './testing'

const couriers = 'srv_rear_mall_delivery_courier'
const packages = 'srv_rear_mall_delivery_parcel_package'
const parcels = 'srv_rear_mall_delivery_parcel'

test('an applicant becomes a courier, delivers a package only once, and sees it in the statistics', () => {
  vi.useFakeTimers()
  onTestFinished(() => void vi.useRealTimers())
  const school = new School(schools[0])
  const ask = (method: string, query: Query) => askerAt(school)('S2005', method, query)
  const read = (service: string, condition?: Query['condition']) =>
    ask('select', { serviceName: `${service}_select`, condition }).data

  ask('startProc', { serviceName: couriers, proc_name: 'proc-rear-mall-delivery-courier' })
  vi.advanceTimersByTime(30_000)
  expect(read(couriers, where({ user_number: 'S2005' }))).toMatchObject([
    { courier: 'PS0002', gender: '男', state: '正常', proc_state: '完成' },
  ])

  const bundle = { serviceName: packages, condition: where({ package_code: 'PK20240001' }) }
  const grab = () => ask('commonUpdate', { ...bundle, data: { rob_user: 'PS0002', state: '待取货' } })
  grab()
  expect(grab).toThrow('已被抢')
  vi.advanceTimersByTime(30_000)
  const parcel = { serviceName: parcels, condition: where({ parcel_code: 'PC20240001' }) }
  expect(read(parcels, parcel.condition)).toMatchObject([{ delivery_state: '配送中', courier: 'PS0002' }])

  const sign = () => ask('commonUpdate', { ...parcel, data: { delivery_state: '已签收' } })
  sign()
  expect(sign).toThrow('已经签收')
  expect(read(`${couriers}_analysis`)).toMatchObject([{ courier: 'PS0002', delivery_sum: 1 }])
})

test('an application for another student makes that student a courier', () => {
  vi.useFakeTimers()
  onTestFinished(() => void vi.useRealTimers())
  const school = new School(schools[0])
  const data = { courier_name: 'S2004', user_number: 'S2004', telephone: '13800002004' }
  askerAt(school)('S2005', 'startProc', {
    serviceName: couriers,
    proc_name: 'proc-rear-mall-delivery-courier',
    data,
  })
  vi.advanceTimersByTime(30_000)
  expect(school.store.rows(couriers).at(-1)).toMatchObject({ ...data, courier_name: '陈思雨', state: '正常' })
})

test('a paid order is shipped a minute later, even if only its parcels are read', () => {
  const school = new School(schools[0])
  const orders = school.store.rows('srv_rear_mall_order_basic')
  const order = orders.find(
    ({ order_status, create_user }) => order_status === '准备中' && create_user === 'T1001',
  )!
  order.pay_time = order.create_time // yesterday
  const serviceName = 'srv_rear_mall_order_details_parcel_select'
  const condition = where({ order_code: order.order_code })
  expect(askerAt(school)('T1001', 'select', { serviceName, condition }).data).toMatchObject([
    { delivery_state: '配送中' },
  ])
})
