// The school's year: semester, holidays, activities, and the hours of a day's lessons.
import { day, menu, type Area } from '../area'
import type { Row } from '../query'

const lessons = [
  ['08:00', '08:45'],
  ['08:55', '09:40'],
  ['10:00', '10:45'],
  ['10:55', '11:40'],
  ['14:00', '14:45'],
  ['14:55', '15:40'],
  ['16:00', '16:45'],
  ['16:55', '17:40'],
  ['19:00', '19:45'],
  ['19:55', '20:40'],
]

export default (): Area => ({
  tables: {
    srv_public_calendar_semester_setting: [
      {
        semester_title: semesterOf(new Date()),
        begin_time: day(-100),
        end_time: day(40),
        current_use: '可用',
      },
      { semester_title: '上学期', begin_time: day(-280), end_time: day(-160), current_use: '停用' },
    ],
    srv_public_calendar_time_plan_setting: [
      plan(day(-3), day(-1), '运动会', '活动'),
      plan(day(2), day(2), '开放日', '活动'),
      plan(day(6), day(10), '考试周', '教学'),
      // Last in the list, since the last entry for a day wins.
      ...[-1, 0, 1].flatMap((offset) => holidays(new Date().getFullYear() + offset)),
    ],
    srv_public_calendar_crs_time_setting: lessons.map(([begin_time, end_time], index) => ({
      section_no: index + 1,
      begin_time,
      end_time,
    })),
    userMenuService: [menu('校历', 'CalendarPage', 'calendar', { sys_name: 'TEACHING', app_seq: 15 })],
  },
})

function holidays(year: number): Row[] {
  return [
    plan(`${year}-01-01`, `${year}-01-03`, '元旦'),
    plan(`${year}-05-01`, `${year}-05-05`, '劳动节'),
    plan(`${year}-10-01`, `${year}-10-07`, '国庆节'),
  ]
}

function plan(begin: string, end: string, plan_title: string, plan_type = '法定假'): Row {
  return { begin_time: `${begin} 00:00:00`, end_time: `${end} 00:00:00`, plan_title, plan_type }
}

/** Returns the title of a date's semester. The autumn term runs from August to January. */
function semesterOf(date: Date): string {
  const year = date.getFullYear() - (date.getMonth() < 7 ? 1 : 0)
  return `${year}-${year + 1}学年第${date.getMonth() < 1 || date.getMonth() > 6 ? '一' : '二'}学期`
}
