// The weekly timetables, and the term's course list.
import { menu, picture, valueOf, type Area, type Ask, type View } from '../area'
import { page, type Row } from '../query'
import type { School } from '../school'

/** A weekday (0 is Monday), the first and the last section, and the classroom's number. */
type Time = [day: number, first: number, last: number, room: string]
type Course = [class_no: string, course_name: string, teacher_id: string, credit: number, ...times: Time[]]

const courses: Course[] = [
  ['01011', '程序设计基础', 'T1001', 4, [0, 1, 2, 'A101'], [2, 3, 4, 'A101']],
  ['01011', '高等数学', 'T1003', 4, [1, 1, 2, 'A102'], [3, 3, 4, 'A102']],
  ['01011', '软件项目实训', 'T1001', 3, [4, 1, 4, 'S101']],
  ['01011', '大学英语', 'T1008', 2, [0, 5, 6, 'A201']],
  ['01011', '数据库原理与应用', 'T1002', 3.5, [2, 5, 7, 'S102']],
  ['01011', '大学生职业生涯规划与就业创业指导', 'T1006', 1, [3, 7, 8, 'A103']],
  ['01011', '班会', 'T1006', 0, [6, 9, 9, 'A101']],
  ['01011', '影视鉴赏', 'T1004', 1.5, [1, 11, 12, 'A103']],
  ['01011', '形势与政策', 'T1007', 0.5, [1, 3, 4, 'B203']],
  ['01011', '网页设计', 'T1002', 2, [3, 1, 2, 'B204']],
  ['01011', '计算机网络', 'T1005', 3, [3, 5, 6, 'B205']],
  ['01011', '数据结构', 'T1008', 4, [4, 5, 6, 'B105']],
  ['01012', '程序设计基础', 'T1001', 4, [1, 3, 4, 'A101'], [3, 5, 6, 'A101']],
  ['01012', '高等数学', 'T1003', 4, [0, 3, 4, 'A102']],
  ['02011', '基础会计', 'T1004', 4, [0, 1, 2, 'B101'], [3, 1, 2, 'B101']],
  ['02011', '经济法', 'T1008', 2, [2, 5, 6, 'B102']],
  ['03011', '声乐', 'T1006', 3, [1, 1, 4, 'Y101']],
  ['03011', '视唱练耳', 'T1003', 2, [4, 5, 6, 'Y102']],
]

const lessons = courses.flatMap(([class_no, course_name, teacher_id, , ...times]) =>
  times.map(([day, first, last, room]) => {
    const course_section = first === last ? `${first}节` : `${first}-${last}节`
    return { class_no, course_name, teacher_id, day, first, last, room, course_section }
  }),
)
type Lesson = (typeof lessons)[number]

/** A week without lessons, because all students are at an internship. It is always after the current week. */
const emptyWeek = 18
const weekdays = ['monday', 'tuesday', 'wednesday', 'thursday', 'friday', 'saturday', 'sunday']
const millisecondsOfDay = 24 * 60 * 60 * 1000

export default (): Area => ({
  tables: {
    srv_tch_current_tchweek: ({ query, school }) => {
      const calendar_date = valueOf(query, 'calendar_date')
      const { school_year: sch_year, school_term: sch_semester } = semesterOf(school)
      return [{ id: 1, calendar_date, tch_week: weekOf(school, calendar_date), sch_year, sch_semester }]
    },

    srv_tch_current_week_teacher_schedule: schedule(({ teacher_id }) => [
      { teacher_id, user_number: teacher_id },
    ]),
    srv_tch_app_current_week_personal_schedule: schedule(({ class_no, teacher_id }, school) =>
      studentsOf(school, class_no).map(({ user_number }) => ({ teacher_id, user_number })),
    ),
    srv_tch_current_week_class_schedule: schedule(({ class_no }) => [{ query_class_no: class_no }]),
    srv_tch_current_week_teacher_schedule_detail: details,
    srv_tch_current_week_personal_schedule_detail: details,

    srv_tch_semester_class_schedule: ({ school }) =>
      courses.flatMap(([class_no, course_name, teacher_id, credit, ...times], index) =>
        studentsOf(school, class_no).map(({ user_number }) => ({
          id: index + 1,
          user_number,
          school_year: semesterOf(school).school_year,
          school_term: semesterOf(school).school_term,
          course_name,
          teacher_name: school.account(teacher_id)?.user_disp,
          credit,
          class_people_number: 42,
          kebiao: times
            .map(([day, first, last, room]) => `${dayName(day)} 第${first}-${last}节 ${room}`)
            .join(';'),
          fileurl: index % 3 ? null : picture('library', index),
        })),
      ),

    // One row for each year and department with classes. The app adds up `total_number` to count the departments.
    srv_tch_timetable_dept: ({ school }) => {
      const found = new Map<string, Row>()
      for (const { enrollment_year, department_id, dept_name } of school.store.rows(
        'srv_stu_class_info_basic',
      )) {
        const row = { enrollment_year, dept_number: department_id, dept_name, total_number: 1 }
        found.set(`${enrollment_year} ${department_id}`, row)
      }
      return [...found.values()]
    },

    userMenuService: [
      menu('我的课表', 'TimetableQueryPage', 'grid', { sys_name: 'TEACHING', app_seq: 2, for: 'members' }),
      menu('系、专业课表', 'DepartmentSpecialtyTimetablePage', 'library', {
        sys_name: 'TEACHING',
        app_seq: 400,
        for: 'members',
      }),
    ],
  },

  services: {
    srv_tch_semester_class_schedule: leavingOpen('school_year', 'school_term'),
    srv_tch_bscinfo_major_info: leavingOpen('mgmt_dept_id'),
  },
})

export function lessonsOn(school: School, date: string): Lesson[] {
  const { begin_time, end_time } = semesterOf(school)
  if (date < begin_time || date > end_time) return []
  return lessonsOfWeek(school, date).filter(({ day }) => day === weekdayOf(date))
}

/** Returns the weekday of a date; 0 is Monday. */
export const weekdayOf = (date: unknown) => (new Date(String(date)).getUTCDay() + 6) % 7

export const dayName = (weekday: number) => `星期${'一二三四五六日'[weekday]}`

/**
 * Returns a view of a week's timetables, with one row for each lesson and each student, teacher or class that has it.
 * The request's conditions select whose timetable is read.
 */
function schedule(readersOf: (lesson: Lesson, school: School) => Row[]): View {
  return ({ query, school }) => {
    const cur_date = valueOf(query, 'cur_date')
    const { school_year, school_term } = semesterOf(school)
    const week = { cur_date, tch_week: weekOf(school, cur_date), school_year, school_term }
    return lessonsOfWeek(school, cur_date).flatMap((lesson) => {
      const { class_no, course_section, course_name, day, room } = lesson
      const cell = { class_no, course_section, [weekdays[day]!]: `${course_name}\n${room}` }
      return readersOf(lesson, school).map((reader) => ({ ...week, ...cell, ...reader }))
    })
  }
}

function details({ query, school }: Ask): Row[] {
  const cur_date = valueOf(query, 'cur_date')
  const lastWeek = weekOf(school, semesterOf(school).end_time)
  return lessonsOfWeek(school, cur_date).map(
    ({ class_no, course_name, course_section, teacher_id, day, room }) => ({
      cur_date,
      day_of_week: String(day),
      query_class_no: class_no,
      teacher_id,
      course_name,
      course_section,
      classroom_name: school.store
        .rows('srv_tch_space_info')
        .find(({ classroom_no }) => classroom_no === room)?.classroom_name,
      week_section: `1-${emptyWeek - 1}周,${emptyWeek + 1}-${lastWeek}周`,
      teacher_name: school.account(teacher_id)?.user_disp,
    }),
  )
}

function lessonsOfWeek(school: School, date: unknown): Lesson[] {
  const week = weekOf(school, date)
  return week && week !== emptyWeek ? lessons : []
}

/** Returns the number of a date's teaching week, or null outside the semester. */
function weekOf(school: School, date: unknown): number | null {
  const { begin_time, end_time } = semesterOf(school)
  // A semester that begins on a Sunday counts from the Monday after.
  const firstMonday = Date.parse(begin_time) / millisecondsOfDay + 1 - new Date(begin_time).getUTCDay()
  const count = (day: unknown) =>
    Math.floor((Date.parse(String(day)) / millisecondsOfDay - firstMonday) / 7) + 1
  return count(date) >= 1 && count(date) <= count(end_time) ? count(date) : null
}

function semesterOf({ store }: School) {
  const semester = store
    .rows('srv_public_calendar_semester_setting')
    .find((row) => row.current_use === '可用')!
  const [school_year, school_term] = String(semester.semester_title).split('学年')
  return {
    school_year,
    school_term,
    begin_time: String(semester.begin_time),
    end_time: String(semester.end_time),
  }
}

function studentsOf({ store }: School, class_no: string): Row[] {
  return store.rows('srv_stu_student_info_basic').filter(({ class_id }) => class_id === class_no)
}

/** Returns a service that ignores conditions on these columns if they have no value. */
function leavingOpen(...columns: string[]) {
  return (ask: Ask): Row | undefined => {
    const { condition = [] } = ask.query
    const valued = condition.filter(({ colName, value }) => value !== undefined || !columns.includes(colName))
    if (valued.length === condition.length) return undefined
    const query = { ...ask.query, condition: valued }
    return page(ask.school.store.read({ ...ask, query }), query)
  }
}
