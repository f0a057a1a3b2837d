import { expect, it } from 'vitest'
import { eq } from '../../backend/records'
import { pickRecord } from '../../runtime/pickers'
import { fakeApp, hold, refusal, rows, settled } from '../../testing/fakeApp'
import * as applications from './applications'
import { carSendAdd, carSendUpdate } from './dispatches'
import { driverAdd } from './drivers'
import { carOutList } from './trips'
import { carList } from './vehicles'

const request = { use_start: '2018-03-05 08:00', use_end: '2018-03-05 12:00', selectList: [] }
const busy = (license_plate_no: string) => ({ ...request, license_plate_no })

it('draws the busy times of the rows on all pages, and ignores the late response to an older request', async () => {
  const { open, held } = fakeApp({
    answer: {
      srv_rear_car_config_select: ({ page }) => ({
        ...rows({ id: page!.pageNo, license_plate_no: `A${page!.pageNo}` }),
        page: { total: 2 },
      }),
      srv_rear_car_send_daytime_select: hold,
    },
  })
  const screen = await open(carList, request)
  await screen.list!.more()
  await settled()
  expect(held[0]!.query.condition).toEqual([
    eq('start_date', '2018/3/5 00:00'),
    eq('end_date', '2018/3/5 23:59'),
  ])
  await held[1]!.release(rows(busy('A1'), busy('A2'), busy('A2')))
  await held[0]!.release(rows(busy('A1')))
  expect(screen.list!.rows.map((row) => screen.busyBars(row).length)).toEqual([1, 2])
})

it.each([
  ['from the menu reads no busy times', {}, []],
  [
    'for an application without an end says that its time is missing',
    { ...request, use_end: '' },
    ['无法获取申请起止时间，详情请联系管理员！'],
  ],
  ['for an application says why the busy times were refused', request, ['没有权限']],
])('a list opened %s', async (_, params, said) => {
  const { open, toasts } = fakeApp({
    answer: {
      srv_rear_car_config_select: rows({ id: 1 }),
      srv_rear_car_send_daytime_select: refusal('没有权限'),
    },
  })
  await open(carList, params)
  expect(toasts).toEqual(said)
})

it('does not add a driver who was not picked from the staff', async () => {
  const { open, toasts, written } = fakeApp()
  const screen = await open(driverAdd)
  Object.assign(screen.record, { driver_no: 'S1', card_no: '99010119820615101X', telephone: '1234567' })
  await screen.onActionClick('apply')
  expect([toasts, written('srv_rear_driver_config')]).toEqual([['必须选择司机！'], []])
})

it('asks for confirmation before it adds a dispatch, and stays open', async () => {
  const { open, seen } = fakeApp()
  const screen = await open(carSendAdd)
  Object.assign(screen.record, { models: 'M', nuclear_weight: '0', nuclear_load: '4' })
  await screen.onActionClick('add')
  screen.record.nuclear_weight = '0.00'
  await screen.onActionClick('add')
  expect(seen).toEqual(['请检查输入！', '是否确认提交?', '添加成功!'])
})

it('updates a dispatch by its id, and sends the number of a newly picked vehicle too', async () => {
  const stored = { vehicle_no: 'V1', license_plate_no: 'A1', driver_no: 'S1' }
  const vehicle = { vehicle_no: 'V2', license_plate_no: 'A2' }
  const { open, asked } = fakeApp({
    replies: { modal: [vehicle] },
    answer: () => rows({ id: 3, ...stored, f_license_plate_no: 'A1', s_driver_no: 'S1' }),
  })
  const screen = await open(carSendUpdate, { id: 3, proc_instance_no: 'P1' })
  await pickRecord(screen.field('license_plate_no'))
  await screen.onActionClick('updated')
  expect(asked.find(({ queryMethod }) => queryMethod === 'selectOne')!.condition).toEqual([eq('id', 3)])
  expect([asked.at(-1)!.condition, asked.at(-1)!.data]).toEqual([[eq('id', 3)], [{ ...stored, ...vehicle }]])
})

it.each([
  [
    { car_apply_no: 'YC1', use_car_no: 'PC1', license_plate_no: 'A1' },
    [eq('use_car_no', 'YC1'), eq('license_plate_no', 'A1')],
  ],
  [{ car_apply_no: null, license_plate_no: 'A1' }, [eq('license_plate_no', 'A1')]],
  [undefined, []],
])('lists the trips of the dispatch %j', async (mainModel, condition) => {
  const { open, asked } = fakeApp()
  await open(carOutList, { previousPage: { mainModel } })
  expect(asked.find(({ serviceName }) => serviceName === 'srv_rear_car_out_select')!.condition).toEqual(
    condition,
  )
})

it('a filter by another vehicle also finds trips that are not of the dispatch', async () => {
  const { open, asked } = fakeApp()
  const mainModel = { car_apply_no: 'YC1', license_plate_no: 'A1' }
  const list = await open(carOutList, { previousPage: { mainModel } })
  list.filters.license_plate_no = 'B2'
  await list.refreshLoader()
  const filter = { colName: 'license_plate_no', ruleType: '[like]', value: 'B2' }
  expect(asked.at(-1)!.condition).toEqual([filter])
})

it.each(['carApplyTavroList', 'carApplyPelmoList', 'carApplyDreskList'] as const)(
  'no two filters of %s have the same name',
  async (list) => {
    const { fields } = await fakeApp().open(applications[list])
    const names = fields.map(({ info }) => info.label.trim())
    expect(names).toEqual([...new Set(names)])
  },
)
