import { afterEach, beforeEach, expect, it, vi } from 'vitest'
import { asc, eq, reading, type Row } from '../../backend/records'
import { anyTable } from '../../backend/tables'
import { fakeApp, hold, refusal, rows, settled } from '../../testing/fakeApp'
import { DepartmentSpecialtyTimetablePage } from './DepartmentSpecialtyTimetablePage'
import { TimetableDetailPage } from './TimetableDetailPage'
import { TimetableQueryPage } from './TimetableQueryPage'
import { TimetableStudentDetailPage } from './TimetableStudentDetailPage'

// In week 7.
beforeEach(() => void vi.useFakeTimers({ now: new Date(2019, 3, 10, 9), toFake: ['Date', 'setTimeout'] }))
afterEach(() => void vi.useRealTimers().unstubAllGlobals())

const semesters = 'srv_public_calendar_semester_setting_select'
const spring = rows({ begin_time: '2019-02-25', end_time: '2019-07-03' })
const week = (tch_week: number) =>
  rows(
    { tch_week, course_section: '1-2节', tuesday: '数学', class_no: 'C1', teacher_id: 'T8' },
    { tch_week, course_section: '1-4节', monday: `实训${tch_week}`, class_no: 'C2', teacher_id: 'T9' },
  )

const gridOn = (screen: TimetableQueryPage) => screen.week.value?.grid

/** Opens the timetable, which shows week 7. Later requests wait for `release`. */
async function inWeekSeven() {
  const fake = fakeApp({ answer: ({ serviceName }) => (serviceName === semesters ? spring : hold) })
  const screen = await fake.open(TimetableQueryPage)
  await fake.held[0]!.release(week(7))
  const next = () => (void screen.PrevWeek('next'), settled())
  const shown = () => [screen.week.value!.number, screen.range[0], gridOn(screen)?.courses[0]?.text]
  return { ...fake, screen, next, shown, lastDate: () => fake.asked.at(-1)!.condition![0]!.value }
}

it.each<[string, Row, string, string, string]>([
  ['1', {}, 'srv_tch_current_week_teacher_schedule', 'user_number', 'U1'],
  ['2', {}, 'srv_tch_app_current_week_personal_schedule', 'user_number', 'U1'],
  [
    '2',
    { request_type: 'class_list', class_no: 'C1' },
    'srv_tch_current_week_class_schedule',
    'query_class_no',
    'C1',
  ],
])('user type %s with %j reads %s', async (user_type, params, service, column, value) => {
  const { open, asked } = fakeApp({ user: { user_number: 'U1', user_type }, answer: { [semesters]: spring } })
  await open(TimetableQueryPage, params)
  expect(asked[1]).toEqual(
    reading(anyTable(service), [eq('cur_date', '2019-04-10'), eq(column, value)], {
      order: [asc('course_section')],
    }),
  )
})

it.each([
  [
    { tch_week: '5', sch_year: '2018-2019', sch_semester: '2' },
    '我的课表(第5周)',
    '03.25',
    { school_year: '2018-2019', school_term: '2' },
  ],
  [{ tch_week: null, sch_year: '2018-2019' }, '我的课表(第 0 周)', '', {}],
])(
  'a user without a schedule sees an empty week, with the title from %j',
  async (row, title, currentMw, term) => {
    const { open, asked, seen } = fakeApp({
      user: { user_number: 'G1', user_type: '3' },
      answer: { [semesters]: spring, srv_tch_current_tchweek_select: rows(row) },
    })
    const screen = await open(TimetableQueryPage)
    expect(asked.slice(1)).toEqual([
      reading('srv_tch_current_tchweek', [eq('calendar_date', '2019-04-10')], { order: [asc('id')] }),
    ])
    expect([screen.title, screen.range[0], gridOn(screen)]).toEqual([
      title,
      currentMw,
      { sections: 11, courses: [] },
    ])
    await screen.getStudentTimetable()
    expect(seen).toEqual([['TimetableStudentDetailPage', term]])
  },
)

it.each([
  [undefined, '我的课表', ['服务器或网络请求异常,请稍候再试!']],
  [refusal('维护中'), '我的课表', ['维护中']],
  [refusal(), '我的课表', ['查询学年学期信息异常']],
  [rows(), '我的课表(第0周)', ['没有查询到学年学期信息！']],
  [rows({ begin_time: '2019-04-11', end_time: '2019-07-03' }), '我的课表(第0周)', []],
])('after the semester response %j, no week is read', async (answer, title, complaints) => {
  const { open, asked, toasts } = fakeApp({ answer: () => answer })
  const screen = await open(TimetableQueryPage)
  const told = [...complaints, '没有查询到学年信息,或当前学年已经结束!']
  vi.advanceTimersByTime(2000)
  expect(toasts).toEqual(told)
  await screen.PrevWeek('next')
  vi.advanceTimersByTime(2000)
  // If the semester is unknown, the step reads it again.
  const { isKnown } = screen.semester
  expect(toasts.slice(told.length)).toEqual(isKnown ? ['查询课表信息超出学年范围!'] : told)
  expect(new Set(asked.map(({ serviceName }) => serviceName))).toEqual(new Set([semesters]))
  expect([screen.title, gridOn(screen)]).toEqual([title, undefined])
})

it('a step before the semester has loaded leads to the next week', async () => {
  const { open, held, asked, toasts } = fakeApp({ answer: () => hold })
  const screen = await open(TimetableQueryPage)
  void screen.PrevWeek('next')
  await held[0]!.release(spring)
  await held[1]!.release(week(7))
  expect([asked.at(-1)!.condition![0]!.value, toasts]).toEqual(['2019-04-17', []])
})

it('a tap opens the visible course, even while the next week is loading', async () => {
  const { screen, next, seen } = await inWeekSeven()
  await next()
  await screen.getCouseDeatil(gridOn(screen)!.courses[0]!)
  const cell = {
    course_section: '1-4节',
    day_of_week: '0',
    class_no: 'C2',
    teacher_id: 'T9',
    cur_date: '2019-04-10',
  }
  expect(seen).toEqual([['TimetableDetailPage', cell]])
})

it('late responses for weeks that the user has left are ignored', async () => {
  const { next, held, shown } = await inWeekSeven()
  await next()
  await held[1]!.release(rows()) // held[2] asks for the number of week 8
  await next()
  await next()
  await held[4]!.release(week(10))
  await held[3]!.release(week(9))
  await held[2]!.release(rows({ tch_week: 8 }))
  expect(shown()).toEqual(['10', '04.29', '实训10'])
})

it.each([
  ['the schedule gets no response', [undefined]],
  ['the schedule is refused', [refusal('会话已失效')]],
  ['the number of an empty week gets no response', [rows(), undefined]],
])(
  'when %s, the visible week stays, a retry reads the chosen week, and the next step does not skip it',
  async (_, answers) => {
    const { screen, next, held, shown, lastDate } = await inWeekSeven()
    await next()
    for (const answer of answers) await held.at(-1)!.release(answer)
    expect(shown()).toEqual(['7', '04.08', '实训7'])
    void screen.week.retry()
    await settled()
    expect(lastDate()).toBe('2019-04-17')
    await held.at(-1)!.release()
    await next()
    expect(lastDate()).toBe('2019-04-17')
  },
)

it.each<[Row, [string, string, string][]]>([
  [
    { teacher_id: 'T9', class_no: 'C2' },
    [['srv_tch_current_week_teacher_schedule_detail', 'teacher_id', 'T9']],
  ],
  [
    { teacher_id: '', class_no: 'C2' },
    [['srv_tch_current_week_personal_schedule_detail', 'query_class_no', 'C2']],
  ],
  [{ teacher_id: null }, []],
])('a cell with %j is read by %j', async (whose, reads) => {
  const { open, asked } = fakeApp()
  await open(TimetableDetailPage, {
    day_of_week: '0',
    cur_date: '2019-04-10',
    course_section: '1-4节',
    ...whose,
  })
  const cell = [eq('day_of_week', '0'), eq('cur_date', '2019-04-10'), eq('course_section', '1-4节')]
  expect(asked).toEqual(
    reads.map(([service, column, value]) =>
      reading(anyTable(service), [...cell, eq(column, value)], { order: [asc('course_section')] }),
    ),
  )
})

it("the course list of an unknown term has only the user's courses, and each course unfolds separately", async () => {
  const { open, asked } = fakeApp({
    answer: () => rows({ id: 1 }, { id: 2 }),
  })
  const screen = await open(TimetableStudentDetailPage, { school_year: null })
  expect(asked[0]!.condition).toEqual([eq('user_number', 'T1')])
  for (const id of [1, 2, 1]) screen.expandControlFn(id)
  expect(screen.mydata.rows).toEqual([
    { id: 1, isshow: false },
    { id: 2, isshow: true },
  ])
})

it('departments and majors belong to the year that was tapped last, and stay if the next read fails', async () => {
  const { open, held } = fakeApp({ answer: () => hold })
  const screen = await open(DepartmentSpecialtyTimetablePage, { dept_number: 'D1' })
  const tap = (year: number) => (void screen.getDepartment(year), settled())
  await tap(2017)
  await held[1]!.release(rows({ dept_name: '旧系' }))
  await tap(2018)
  await held[3]!.release(rows({ dept_name: '新系' }))
  await held[4]!.release(rows({ major_name: '新专业' }))
  await held[2]!.release(rows({ major_name: '旧专业' }))
  await tap(2019)
  await held[5]!.release()
  await screen.getCurrentMajors('D1') // already chosen

  expect(held.map(({ query }) => query.condition![0]!.value)).toEqual([
    [2016, 2019],
    2017,
    'D1',
    2018,
    'D1',
    2019,
  ])
  expect(screen.chosen.value).toEqual({
    enrollment_year: 2018,
    departments: [{ dept_name: '新系' }],
    dept_number: 'D1',
    majors: [{ major_name: '新专业' }],
  })
})

it('a year whose departments are refused still shows the majors', async () => {
  const majors = [{ major_name: '软件技术' }]
  const { open } = fakeApp({
    answer: {
      srv_tch_timetable_dept_select: refusal('无权限'),
      srv_tch_bscinfo_major_info_select: rows(...majors),
    },
  })
  const screen = await open(DepartmentSpecialtyTimetablePage)
  await screen.getDepartment(2018)
  expect(screen.chosen.value).toMatchObject({ departments: [], majors })
})

it.each([
  ['the terms', semesters],
  ['the week', 'srv_tch_current_week_teacher_schedule_select'],
])('without a response about %s, the timetable offers a retry, which loads the week', async (_, silent) => {
  let isDown = true
  const { open, toasts } = fakeApp({
    user: { user_number: 'T1', user_type: '1' },
    answer: ({ serviceName }) => {
      if (isDown && serviceName === silent) return undefined
      return serviceName === semesters ? spring : week(7)
    },
  })
  const screen = await open(TimetableQueryPage)
  expect([screen.week.status, gridOn(screen)]).toEqual(['catch', undefined])
  isDown = false
  const retry = screen.week.retry()
  vi.advanceTimersByTime(2000)
  await retry
  expect([screen.week.status, screen.week.value?.number]).toEqual(['list', '7'])
  expect(toasts).not.toContain('没有查询到学年信息,或当前学年已经结束!')
})

it('changing the week before the first one has loaded is not shown as a failure', async () => {
  const { open, held } = fakeApp({
    answer: { [semesters]: spring, srv_tch_current_week_teacher_schedule_select: hold },
    user: { user_number: 'T1', user_type: '1' },
  })
  const screen = await open(TimetableQueryPage)
  void screen.PrevWeek('next')
  await held[0]!.release(week(7))
  expect(screen.week.status).toBe('loading')
  await held[1]!.release()
  expect(screen.week.status).toBe('catch')
})

it('if the app stays open over the weekend, it shows the new week on Monday, or after a retry', async () => {
  vi.useFakeTimers({ now: new Date(2019, 3, 13, 22), toFake: ['Date', 'setInterval'] }) // a Saturday
  const { asked, held, screen, shown, toasts, lastDate } = await inWeekSeven()
  const lookAt = (hour: number, day: number, hidden = false) => {
    vi.stubGlobal('document', { hidden })
    vi.setSystemTime(new Date(2019, 3, day, hour))
    vi.advanceTimersByTime(2000)
    return settled()
  }
  const wakeOn = (day: number) => lookAt(7, day)
  const reads = asked.length
  await wakeOn(14)
  expect([screen.today.getDay(), asked.length]).toEqual([0, reads])
  await lookAt(0, 15, true) // in the background, without a network
  expect(asked).toHaveLength(reads)
  await wakeOn(15)
  expect(lastDate()).toBe('2019-04-15')
  await held[1]!.release()
  expect([screen.week.isStale, toasts]).toEqual([true, []])
  void screen.week.retry()
  await settled()
  await held[2]!.release(week(8))
  expect([screen.today.getDay(), ...shown()]).toEqual([1, '8', '04.15', '实训8'])
})
