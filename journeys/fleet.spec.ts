import { expect, test, type App } from './fixtures'

async function apply(app: App, answers: Record<string, string>) {
  await app.signIn('T1001')
  await app.open('用车申请')
  await app.tap('add')
  await app.fill({ boarding_location: '南门', destination: '省图书馆', use_cause: '<b>运书</b>', ...answers })
  await app.pickTime('use_start')
  await app.pickTime('use_end')
  await app.tap('apply')
  await app.isOn('ProcDetailPage')
  await app.signOut()
}

async function assign(app: App, plate: string, driver: string) {
  for (const [picker, name] of Object.entries({ carList: plate, driverList: driver })) {
    await app.tap(picker)
    await app.cards(name).locator('[data-action=onItemSelect]').click()
    await app.hasLeft(picker)
  }
}

test('a new vehicle and driver are assigned to an application, and their trip is recorded', async ({
  app,
  school,
}) => {
  test.slow()
  await apply(app, { vehicle_type: '商务车（6人）', user_phone: '13800000001' })

  await app.signIn('T1002')
  await app.open('车辆信息')
  await app.tap('add')
  await app.fill({
    brand: '江风',
    model: 'JF9',
    license_plate_no: '临A·20001',
    nuclear_weight: '0.8',
    nuclear_load: '7',
  })
  await app.pickTime('acquisition_time')
  await app.tap('apply')
  await app.hasLeft('carAdd')
  await app.leave('carList')
  await app.openScreen('driverList')
  await app.tap('add')
  await app.fill({ driver_no: 'SJ9', driver_name: '郑洁' })
  await app.tap('apply')
  await app.hasLeft('driverAdd')
  await app.leave('driverList')

  await app.openScreen('carApplyPelmoList')
  await app.cards('运书').click()
  await app.tap('approveLink')
  await app.fill({ proc_result: '通过' })
  await assign(app, '临A·20001', '郑洁')
  await app.tap('saveDatalist')
  await school.silence('srv_rear_car_send_daytime_select')
  await app.tap('carList')
  await app.page.getByText('占用情况未知').click() // unknown must not be shown as free
  await expect(app.cards('临A·10001').locator('.busy i')).toHaveCount(1)
  await expect(app.cards('临A·10003').locator('.busy i')).toHaveCount(0)
  await expect(app.cards('临A·20001')).toHaveCount(0)
  await app.leave('carList')
  await assign(app, '临A·10003', '吴强') // sent too, though not added to the list
  await app.tap('publicCall')
  await app.hasLeft('CarApprovalPage')
  const dispatch = { car_apply_no: 'YC0005', user_id: 'T1002', dept_name: 'D01', use_cause: '<b>运书</b>' }
  expect((await school.hears('approval?service=undefined')).service_data).toMatchObject([
    { data: [{ ...dispatch, vehicle_no: 'CL0005', models: 'JF9', driver_no: 'SJ9', driver_name: '郑洁' }] },
    { data: [{ ...dispatch, license_plate_no: '临A·10003', driver_no: 'SJ0002' }] },
  ])
  await app.signOut()

  await app.signIn('T1001')
  await app.open('用车申请')
  await app.cards('运书').click()
  await expect(app.cards('YC0005')).toHaveCount(2)
  await app.sees('<b>运书</b>')
  await app.cards('13800000008').click()
  await app.isOn('carSendDetail')
  await app.tap('add')
  const trip = { out_mileage: '12', back_mileage: '40.5', vehicle_rummager: '李四' }
  await app.fill(trip)
  await app.pickTime('out_time', 'back_time')
  await app.tap('apply')
  await app.hasLeft('carOutAdd')
  expect((await school.hears('commonAdd?service=srv_rear_car_out')).data).toMatchObject([
    { ...trip, use_car_no: 'YC0005', license_plate_no: '临A·20001', out_driver_name: '郑洁' },
  ])
  await app.tap('select')
  await expect(app.cards('出车里程数')).toHaveText([/40\.5/])
})

const editions = {
  TAVRO: {
    vehicle_type: '商务车',
    whether_within: '市内',
    apply_people: '王老师',
    applicant_phone: '13800000001',
  },
  DRESK: { vehicle_type: '小型客车（4人）' },
}

for (const schoolNumber of ['TAVRO', 'DRESK'] as const) {
  test.describe(schoolNumber, () => {
    test.use({ schoolNumber })

    test('a vehicle is assigned only after the department has approved', async ({ app, school }) => {
      await apply(app, editions[schoolNumber])
      const { data } = await school.hears('startProc?service=srv_rear_car_apply')
      expect(data).toMatchObject({ ...editions[schoolNumber], user_id: 'T1001', dept_no: 'D01' })

      await app.signIn('T1002')
      await app.open('用车申请')
      await app.cards('运书').click()
      for (const isCarStep of [false, true]) {
        await app.tap('approveLink')
        await app.fill({ proc_result: '通过' })
        if (isCarStep) {
          await assign(app, '临A·10003', '孙伟')
          // One line: the arrow stands beside the driver's phone number, not below it.
          expect((await app.control('driverList').boundingBox())!.height).toBeLessThan(30)
        } else await expect(app.control('carList')).toHaveCount(0)
        await app.tap('publicCall')
        await app.hasLeft('CarApprovalPage')
      }
      await expect(app.cards('PC0003')).toContainText('临A·10003')
    })
  })
}
