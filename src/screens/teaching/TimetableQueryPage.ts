import { complaintAbout, type Fact } from '../../backend/Fact'
import { asc, eq, isAnswered, reading, textOf } from '../../backend/records'
import type { Value } from '../../backend/tables'
import { NewDate } from '../../backend/times'
import { Screen } from '../../ui/screen/Screen'
import { mondayOf, semesterAt, stepWeek, weekRange, type Direction } from './calendar'
import type { Semester } from './tables'
import { gridOf, type Course, type Grid } from './grid'

/** The services for the user's own timetable, by `user_type`. */
const ownSchedules = {
  1: 'srv_tch_current_week_teacher_schedule',
  2: 'srv_tch_app_current_week_personal_schedule',
} as const

interface Week {
  /** The date in this week that was sent to the server. */
  date: Date
  grid: Grid
  /** The number of the week in the term. Empty if the school has not numbered it. */
  number: string
  term?: { school_year: Value; school_term: Value }
}

/** One teaching week of the user's own timetable, or of a class's. */
export class TimetableQueryPage extends Screen<'TimetableQueryPage'> {
  /** The current semester. Undefined between two terms. */
  semester: Fact<Semester | undefined> = this.shows(
    () => this.api.select(reading('srv_public_calendar_semester_setting')),
    {
      as: ({ data = [] }) => semesterAt(data, new Date()),
      onAnswer: (answer) => {
        const complaint = complaintAbout(answer, {
          silence: '服务器或网络请求异常,请稍候再试!',
          empty: '没有查询到学年学期信息！',
        })
        const reason = complaint || (answer?.data ? undefined : '查询学年学期信息异常')
        this.api.presentToast(reason)
        // Waits until the reason has been read. By then, a retry may be under way, or have found the semester.
        this.after(reason ? 2000 : 0, () => {
          const { status, value } = this.semester
          if (status !== 'loading' && !value) this.api.mention('没有查询到学年信息,或当前学年已经结束!')
        })
      },
    },
  )
  week: Fact<Week | undefined> = this.shows(
    async (semester, isWanted): Promise<{ week?: Week } | undefined> =>
      semester ? this.readWeek(this.asked, isWanted) : {},
    {
      after: this.semester,
      as: ({ week }) => week,
      // After a failure, a retry reads the same week again. "下一周" counts from the visible week, to skip none.
      onAnswer: (answer) => (this.currentDate = answer ? this.asked : (this.week.value?.date ?? new Date())),
    },
  )
  /** A date in the week that was requested last. */
  private asked = new Date()
  /** The date from which "上一周" and "下一周" count. During a read, it can be in another week than the visible one. */
  private currentDate = this.asked
  today = new Date()

  /** After midnight, marks the new day. Also reads a new week, unless the user has chosen another one. */
  override ionViewDidLoad() {
    this.onNewDay(() => (this.today = new Date()))
    this.watchClock(
      () => +mondayOf(new Date()),
      (monday) => {
        if (+mondayOf(this.asked) !== monday) return // the user has chosen another week
        this.asked = new Date()
        void this.week.refresh()
      },
    )
  }

  get currentUserType() {
    return textOf(this.app.users.user?.user_type)
  }

  get isClassView() {
    return this.navParams.get('request_type') === 'class_list'
  }

  get title() {
    if (this.isClassView) return textOf(this.navParams.get('class_name'))
    const { isKnown, value: week } = this.week
    return isKnown ? `我的课表(第${week ? week.number || ' 0 ' : 0}周)` : '我的课表'
  }

  /** The first and the last day of the week. Empty texts if it has no number. */
  get range() {
    const { number } = this.week.value ?? {}
    return number ? weekRange(this.semester.value?.begin_time, number) : ['', '']
  }

  async PrevWeek(direction: Direction) {
    if (!(await this.learn(this.semester))) return
    const date = stepWeek(this.currentDate, direction, this.semester.value)
    if (!date) return this.api.presentToast('查询课表信息超出学年范围!')
    this.currentDate = this.asked = date
    await this.week.refresh()
  }

  getCouseDeatil({ day, row: { course_section, class_no, teacher_id } }: Course) {
    const cur_date = NewDate(4, this.week.value!.date)
    const params = { course_section, day_of_week: String(day), class_no, teacher_id, cur_date }
    return this.api.nativeOpenPage('TimetableDetailPage', params)
  }

  getStudentTimetable() {
    return this.api.nativeOpenPage('TimetableStudentDetailPage', { ...this.week.value?.term })
  }

  private async readWeek(date: Date, isWanted: () => boolean): Promise<{ week: Week } | undefined> {
    const day = NewDate(4, date)
    const schedule = await this.readSchedule(day)
    if (!isAnswered(schedule) || !isWanted()) return undefined
    const rows = schedule.data ?? []
    let { tch_week, school_year, school_term } = rows[0] ?? {}
    if (!rows.length) {
      // A week without courses has no row that contains its number.
      const answer = await this.api.select(
        reading('srv_tch_current_tchweek', [eq('calendar_date', day)], { order: [asc('id')] }),
      )
      if (!isAnswered(answer)) return undefined
      const week = answer.data?.[0]
      ;[tch_week, school_year, school_term] = [week?.tch_week, week?.sch_year, week?.sch_semester]
    }
    const number = textOf(tch_week)
    const term = number ? { school_year, school_term } : this.week.value?.term
    return { week: { date, grid: gridOf(rows), number, term } }
  }

  /** Reads the timetable. It is empty for users without a schedule. */
  private async readSchedule(day: string) {
    const user = await this.app.users.getSysUserInfo()
    if (!user && !this.isClassView) return undefined
    const [service, whose] = this.isClassView
      ? ([
          'srv_tch_current_week_class_schedule',
          eq('query_class_no', this.navParams.get('class_no')),
        ] as const)
      : ([ownSchedules[this.currentUserType as '1' | '2'], eq('user_number', user?.user_number)] as const)
    if (!service) return { data: [] }
    return this.api.select(reading(service, [eq('cur_date', day), whose], { order: [asc('course_section')] }))
  }
}
