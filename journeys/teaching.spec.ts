import { expect, test } from './fixtures'

const eq = (colName: string, value: unknown) => ({ colName, ruleType: 'eq', value })

test('a student can open the weekly timetable, a course, the courses of the term and the grades', async ({
  app,
  page,
  school,
}) => {
  await app.signIn('S2001')
  await app.open('我的课表')
  const course = (name: string) => page.locator('[data-action=getCouseDeatil]', { hasText: name })
  await course('影视鉴赏').waitFor()
  const [long, short] = [await course('软件项目实训').boundingBox(), await course('班会').boundingBox()]
  expect(Math.round(long!.height / short!.height)).toBe(4)
  expect(short!.x + short!.width).toBeLessThanOrEqual(page.viewportSize()!.width) // Sunday, the last column

  const week = Number(/\d+/.exec(await page.locator('time b').innerText()))
  const nextWeek = app.hold(/current_week_personal_schedule_select/)
  await app.tap('NextWeek')
  await expect(page.locator('.week[aria-busy=true]')).toBeVisible()
  await (await nextWeek).continue()
  await app.sees(`我的课表(第${week + 1}周)`)
  await course('软件项目实训').click()
  await app.sees('实训楼_S101', '1-4节', '王老师')
  const { condition } = await school.hears('srv_tch_app_current_week_personal_schedule_select')
  expect((await school.hears('srv_tch_current_week_teacher_schedule_detail_select')).condition).toEqual([
    eq('day_of_week', '4'),
    (condition as unknown[])[0],
    eq('course_section', '1-4节'),
    eq('teacher_id', 'T1001'),
  ])
  await app.leave('TimetableDetailPage')

  await app.tap('getStudentTimetable')
  await page.locator('[data-action=expandControlFn]').first().click()
  await app.sees('42人', '星期三 第3-4节 A101')
  for (const screen of ['TimetableStudentDetailPage', 'TimetableQueryPage']) await app.leave(screen)

  await app.open('我的成绩')
  await app.sees('已获学分/要求学分: 46分/120分')
  await app.tap('navToDetailPage')
  await expect(page.getByRole('row', { name: '社会实践' })).toHaveText(/--\s*2/)
  await expect(page.getByText('线性代数')).toHaveCount(0)
})

test('a teacher can browse from their own timetable to that of a class', async ({ app, page, school }) => {
  await app.signIn('T1001')
  await app.open('我的课表')
  await app.sees('软件项目实训')
  await app.tap('getDeptOrSpecialtyTimetable')
  await page.locator('[data-action=getDepartment]').first().click()
  await app.sees('音乐表演')
  await page.getByRole('button', { name: '信息工程系' }).click()
  await expect(page.locator('[data-action=getCurrentClasses]')).toHaveCount(3)
  await page.getByRole('button', { name: '软件技术' }).click()
  await app.sees(/\d{4}级软件技术专业/)
  await app.cards('软件技术1班').click()
  await page.getByRole('button', { name: '大学英语' }).click()
  await app.sees('郑洁')
  const { condition } = await school.hears('srv_tch_current_week_personal_schedule_detail_select')
  expect(condition).toContainEqual(eq('query_class_no', '01011'))
})

test('after a teacher has applied for a free classroom for three periods, these are shown as taken', async ({
  app,
  page,
  school,
}) => {
  await app.signIn('T1001')
  await app.open('教室查询')
  await app.sees('A101')
  await app.tap('nextdate')
  await page.locator('[data-field=buildVal]').click()
  const floors = app.hold(/srv_tch_space_info_select/)
  await page.getByRole('radio', { name: '第二教学楼' }).click()
  await page.locator('[data-field=floorVal]').click()
  await page.locator('ion-loading').waitFor() // the sheet doesn't open with the floors of the other building
  await expect(app.control('tickChoice')).toHaveCount(0)
  await (await floors).abort()
  await app.sees('数据加载失败')
  await page.locator('[data-field=floorVal]').click() // reads them again
  await expect(page.getByRole('radio')).toHaveText(['1', '2'])
  await page.getByRole('radio', { name: '1', exact: true }).click()
  const room = page.locator('[data-row=B104]')
  await room.getByRole('button').click()
  await app.isOn('ClassRoomDetails')
  await app.sees('教室名字：B104')
  await app.answer('确定')

  for (const section of [10, 1, 2]) await page.getByRole('button', { name: `第${section}节` }).click()
  await app.tap('openPage')
  await app.fill({ apply_cause: '考前答疑' })
  await app.sees('1,2,10', '王老师')
  await app.tap('apply')
  await app.isOn('ProcDetailPage')
  expect((await school.hears('startProc?service=srv_tch_classroom_take_up_apply')).data).toEqual({
    campus_name: '本部校区',
    building_name: '第二教学楼',
    building_layer: '1',
    tier: '1',
    classroom_name: '第二教学楼_B104',
    tch_space_no: 'B104',
    start_date: expect.stringMatching(/^\d{4}-\d\d-\d\d$/),
    jieci: '1,2,10',
    section_no: 515,
    day_of_week: expect.stringMatching(/^星期/),
    apply_user: 'T1001',
    apply_cause: '考前答疑',
  })

  await app.hasLeft('classroomTakeAdd')
  for (const screen of ['ProcDetailPage', 'ClassRoomDetails']) await app.leave(screen)
  await app.tap('nextdate')
  await app.tap('predate')
  await expect(room.locator('.taken')).toHaveCount(3)

  await app.tap('jumpfn')
  await app.sees('第二教学楼-1层', '节次:1,2,10')
  await page.getByText('第二教学楼_B104').click()
  await app.sees('考前答疑', '流程信息')
  await expect(app.control('approveLink')).toHaveCount(0)
})
