import { expect, it } from 'vitest'
import type { SchoolTag } from '../../backend/deployment'
import type { Row } from '../../backend/records'
import { fakeApp, refusal, rows } from '../../testing/fakeApp'
import { CarApprovalPage } from './CarApprovalPage'

const car_apply_no = 'YC1'

async function approval(school: SchoolTag | undefined, step_no: unknown) {
  const fake = fakeApp({
    school,
    answer: ({ queryMethod }) => (queryMethod === 'approval' ? refusal('不行') : rows()),
  })
  const screen = await fake.open(CarApprovalPage, {
    ...{ proc_instance_no: 'P1', car_apply_no, use_cause: '开会', dept_no: 'D1' },
    previousPage: { procServ: { instanceInfo: {} } },
  })
  // The opener learns its step only after this screen has opened.
  screen.navParams.get('previousPage').procServ.instanceInfo = { step_no }
  const pick = (n: number) => {
    fake.app.events.publish('to_carApproval_carInfo', {
      car_apply_no,
      license_plate_no: `A${n}`,
      model: 'M',
      nuclear_load: 4,
      vehicle_no: `V${n}`,
      nuclear_weight: '1',
    })
    fake.app.events.publish('to_carApproval_deviceInfo', {
      car_apply_no,
      driver_no: `S${n}`,
      person_name: '孙',
    })
  }
  const assign = (n: number) => (pick(n), screen.saveDatalist())
  return { ...fake, screen, pick, assign }
}

it.each([
  ['tavro', '5', '通过 改变方式', true],
  [undefined, 5, '通过 改变方式', true],
  ['dresk', 1, '通过 改变方式 转换', false],
  ['pelmo', 1, '通过 改变方式 返回开始', true],
  ['pelmo', 3, '改变方式 返回开始 转换', false],
  ['pelmo', 5, '通过 改变方式', false],
  ['pelmo', undefined, '通过 改变方式', false],
] as const)('at %s, step %s offers the decisions "%s"', async (school, step, decisions, assigns) => {
  const { screen } = await approval(school, step)
  screen.proc_result = 'pass'
  expect(screen.options.map(({ value }) => value).join(' ')).toBe(`请选择 ${decisions}`)
  expect(screen.isAssigning).toBe(assigns)
})

it('sends the vehicles and drivers only with a "pass", and keeps them after a refusal', async () => {
  const { screen, assign, asked } = await approval('pelmo', 1)
  assign(1)
  screen.proc_result = 'turn'
  await screen.publicCall()
  expect(asked.at(-1)).toEqual({
    ...{ proc_instance_no: 'P1', queryMethod: 'approval', action_type: 'submit' },
    data: { proc_result: 'turn', remark: '', file_no: '', turn_step: '' },
    service_data: [],
  })

  screen.proc_result = 'pass'
  await screen.publicCall()
  const dispatch = {
    ...{ license_plate_no: 'A1', vehicle_no: 'V1', models: 'M', nuclear_load: 4, nuclear_weight: '1' },
    ...{
      driver_no: 'S1',
      driver_name: '孙',
      user_id: 'T1',
      use_cause: '开会',
      car_apply_no,
      dept_name: 'D1',
    },
  }
  expect(asked.at(-1)!.service_data).toEqual([
    { interfaceName: 'add', serviceName: 'srv_rear_car_send', data: [dispatch] },
  ])
})

it('replaces an edited vehicle-driver pair in the list, and sends none that was deleted during the edit', async () => {
  const { screen, assign, asked } = await approval('tavro', 5)
  const plates = () => screen.dateList.map(({ car_data }) => car_data.license_plate_no)
  assign(1)
  assign(2)
  screen.updateDataList(screen.dateList[0]!)
  assign(3)
  expect(plates()).toEqual(['A3', 'A2'])

  screen.updateDataList(screen.dateList[0]!)
  screen.removeDataList(screen.dateList[0]!)
  screen.proc_result = 'pass'
  await screen.publicCall()
  expect(asked.at(-1)!.service_data).toMatchObject([{ data: [{ license_plate_no: 'A2' }] }])
})

it('saves a vehicle with a plate and a driver with a name, if they were picked for this application', async () => {
  const { screen, app, toasts } = await approval('tavro', 5)
  app.events.publish('to_carApproval_carInfo', { car_apply_no, license_plate_no: null })
  app.events.publish('to_carApproval_carInfo', { car_apply_no: 'YC2', license_plate_no: 'A1' })
  screen.saveDatalist()
  app.events.publish('to_carApproval_carInfo', { car_apply_no, license_plate_no: 'A1' })
  app.events.publish('to_carApproval_deviceInfo', { car_apply_no, driver_no: 'S1' })
  screen.saveDatalist()
  expect([toasts, screen.dateList]).toEqual([['必须选择车！', '必须选择司机！'], []])
})

it('also sends a picked vehicle and driver that were not saved, but nothing if the driver is missing', async () => {
  const { screen, assign, pick, asked, app, toasts } = await approval('tavro', 5)
  const dispatched = () => asked.at(-1)!.service_data!.map(({ data }) => (data as Row[])[0]!.license_plate_no)
  screen.proc_result = 'pass'
  assign(1)
  app.events.publish('to_carApproval_carInfo', { car_apply_no, license_plate_no: 'A2' })
  const before = asked.length
  await screen.publicCall()
  expect([asked.length, toasts.at(-1)]).toEqual([before, '必须选择司机！'])
  pick(2)
  await screen.publicCall()
  expect(dispatched()).toEqual(['A1', 'A2'])

  screen.updateDataList(screen.dateList[0]!)
  pick(3)
  await screen.publicCall()
  expect(dispatched()).toEqual(['A3', 'A2'])
})
