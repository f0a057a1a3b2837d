import { expect, test } from './fixtures'

test('a teacher applies for leave, and the last approval step records the days that were really taken', async ({
  app,
  page,
  school,
}) => {
  await app.signIn('T1001')
  await app.open('教工请假')
  await app.tap('add')
  const leave = { leave_type: '病假', leave_cause: '做一个小手术' }
  await app.tap('apply')
  await app.sees('------请假开始时间: 必须选择', '------请假天数必须大于0')
  await app.fill(leave)
  await page.getByLabel('请假天数').tap()
  await page.keyboard.type('3') // the field shows a 0, which the 3 replaces
  await app.pickTime('leave_begin_time', 'leave_end_time')
  await app.tap('apply')
  await app.isOn('ProcDetailPage')
  const { data } = await school.hears('startProc?service=srv_hr_daily_leave_apply')
  const time = expect.stringMatching(/^\d{4}-\d\d-\d\d \d\d:\d\d:00$/)
  expect(data).toEqual({
    ...leave,
    leave_days: '3',
    leave_begin_time: time,
    leave_end_time: time,
    apply_name: '王老师的请假申请',
    applicant: 'T1001',
    dept_name: '信息中心',
  })
  await app.signOut()

  await app.signIn('T1002')
  await app.open('教工请假')
  await app.cards('做一个小手术').click()
  await app.tap('approveLink')
  await app.fill({ proc_result: '通过' })
  await app.tap('publicCall')
  await app.hasLeft('ApprovalPage')
  await app.tap('approveLink')
  await app.fill({ actual_leave_time_days: '2', remark: '提前返岗' })
  await app.tap('pickDate')
  await app.tap('confirmDate')
  await app.tap('publicCall')
  await app.hasLeft('TeachApprovalPage')
  const decision = await school.hears('approval?service=undefined')
  expect(decision.data).toEqual({ proc_result: 'pass', remark: '提前返岗' })
  expect(decision.service_data).toEqual([
    {
      interfaceName: 'update',
      serviceName: 'srv_hr_daily_leave_apply',
      queryMethod: 'commonUpdate',
      condition: [{ colName: 'proc_instance_no', ruleType: 'eq', value: decision.proc_instance_no }],
      data: [{ sick_leave_date: time, actual_leave_time_days: '2', actual_leave_time: 24 }],
    },
  ])
  await app.sees('完成')
})

test('a user applies for a seal, and the approver signs the decision', async ({ app, school, page }) => {
  await page.route(/srv_sys_dictionary/, (route) => route.abort())
  await app.signIn('T1001')
  await app.open('用章申请')
  await app.tap('add')
  await page.locator('[data-field="filters.using_user_category"] [data-action=pickChoice]').click()
  await app.sees('没有收到答复，请稍候再试') // and not an empty list of options
  await page.unroute(/srv_sys_dictionary/)
  await app.fill({ using_user_category: '教工' })
  const use = { apply_category: '发文类', seal_count: '2', apply_reason: '机房改造的函' }
  await app.fill({ seal_id: '合同专用章', ...use })
  await app.pickTime('using_time')
  await app.tap('apply')
  await app.isOn('ProcDetailPage')
  const { data } = await school.hears('startProc?service=srv_oa_sealmgmt_seal_apply')
  expect(data).toEqual({
    ...use,
    seal_id: 2,
    using_user: 'T1001',
    using_dept_id: '信息中心',
    using_time: expect.any(String),
    using_user_category: '1',
  })
  await app.signOut()

  await app.signIn('T1002')
  await app.open('用章申请')
  await app.cards('机房改造的函').click()
  await app.sees('合同专用章', /^教工$/)
  await app.tap('approveLink')
  await app.fill({ proc_result: '通过' })
  await app.tap('publicCall')
  await app.control('postImg').click({ trial: true })
  const pad = (await page.locator('canvas').boundingBox())!
  await page.mouse.move(pad.x + 100, pad.y + 100)
  await page.mouse.down()
  await page.mouse.move(pad.x + 200, pad.y + 300, { steps: 5 })
  await page.mouse.up()
  await app.tap('postImg')
  expect(await school.hears('approval?service=undefined')).toMatchObject({
    data: { proc_result: 'pass', signature_url: expect.any(String) },
  })
})

test('a trip application is returned, corrected and submitted again', async ({ app, school, page }) => {
  const start = () => school.hears('startProc?service=srv_oa_business_trip')
  await app.signIn('T1001')
  await app.open('出差申请')
  await app.tap('add')
  await app.fill({
    trip_range: '国内出差',
    together_action: '刘芳',
    trip_area: '西安',
    trip_cause: '验收设备',
  })
  await app.fill({ trip_transprot: '火车', prepaid_flag: '否' })
  await app.tap('apply')
  await app.isOn('ProcDetailPage')
  await app.signOut()

  await app.signIn('T1002')
  await app.open('出差申请')
  await app.cards('西安').click()
  await app.tap('approveLink')
  await app.fill({ proc_result: '不通过', remark: '目的地有误' })
  await app.tap('publicCall')
  await app.hasLeft('ApprovalPage')
  const { proc_instance_no } = await school.hears('approval?service=undefined')
  await app.signOut()

  await app.signIn('T1001')
  await app.open('出差申请')
  await app.cards('西安').click()
  await expect(page.locator('[data-field="fields.trip_area"] input')).toHaveValue('西安')
  await app.fill({ trip_area: '咸阳' })
  const companion = page.locator('[data-field="fields.together_action"]')
  await expect(companion).toContainText('刘芳')
  await companion.locator('[data-action=clearField]').click()
  await app.tap('procInfoLink') // shows why it was returned, and keeps what was typed
  await app.tap('records')
  await app.sees('目的地有误')
  await app.leave('ProcDetailPage')
  await app.tap('updated')
  await app.answer('确定')
  await expect.poll(start).toMatchObject({
    proc_name: 'proc-oa-business-trip',
    proc_instance_no,
    data: { trip_area: '咸阳', trip_users: 'T1001', together_action: null },
  })
  await app.hasLeft('businessTripInfoUpdate')
  await expect(app.cards('咸阳')).toContainText('部门审核')
})

test('a day of attendance shows its valid clock-in and clock-out times', async ({ app, page }) => {
  await app.signIn('T1001')
  await app.open('我的考勤')
  await app.tap('getPrevMonth')
  await page.locator('[data-action=getAttendanceDetail]', { hasText: '正常' }).first().click()
  await expect(page.locator('[data-screen=Attendancedetail] tbody tr')).toHaveText([
    /^1.* 08:/,
    /^2.* 1[67]:/,
  ])
})
