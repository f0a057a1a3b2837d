import { asc, eq, reading, textOf, type Response } from '../../backend/records'
import type { ListStatus } from '../../ui/lists/PagedList'
import { Screen } from '../../ui/screen/Screen'
import { canStepBack, Format, semesterAt, stepWeek, weekRange, type Direction } from './calendar'
import type { Semester } from './tables'
import { gridOf, type Course, type Grid } from './grid'

/** By `user_type`. */
const ownSchedules = {
  1: 'srv_tch_current_week_teacher_schedule',
  2: 'srv_tch_app_current_week_personal_schedule',
} as const

/** One teaching week of the user's own timetable, or of a class's. */
export class TimetableQueryPage extends Screen {
  title = '我的课表(第0周)'
  currentWeek = '第0周'
  currentMw = ''
  endMw = ''
  grid?: Grid = undefined
  /** What to show while there is no grid. */
  status: ListStatus = 'loading'
  /** Today's weekday, Sunday being 0, from the first grid on. */
  current_week?: number = undefined

  private currSYear?: Semester = undefined
  private school_year?: string = undefined
  private school_term?: string = undefined
  /** A date in the week that was asked for last. */
  private currentDate = new Date()
  /** The week that the headings name. While a step is unanswered, `currentDate` is ahead of it. */
  private shown: { date: Date; grid?: Grid } = { date: this.currentDate }

  get currentUserType() {
    return textOf(this.app.users.user?.user_type)
  }

  get isClassView() {
    return this.navParams.get('request_type') === 'class_list'
  }

  override ionViewDidLoad() {
    void this.load()
  }

  async load() {
    this.status = 'loading'
    const isOpen = this.asking('semester')
    const answer = await this.api.post(reading('srv_public_calendar_semester_setting'))
    if (!isOpen()) return
    this.api.mention(complaintAbout(answer))
    this.currSYear = semesterAt(answer?.data ?? [], new Date())
    if (this.currSYear) return this.initList()
    this.api.mention('没有查询到学年信息,或当前学年已经结束!')
    // Between two terms there is no week to show, and nothing has failed.
    this.status = answer?.data ? 'list' : 'catch'
  }

  async PrevWeek(direction: Direction) {
    if (direction === 'pre' && !canStepBack(this.currentDate, new Date())) return
    const date = stepWeek(this.currentDate, direction, this.currSYear)
    if (!date) return this.api.presentToast('查询课表信息超出学年范围!')
    this.currentDate = date
    await this.initList()
  }

  getCouseDeatil({ day, row: { course_section, class_no, teacher_id } }: Course) {
    const cur_date = Format(this.shown.date, 'yyyy-MM-dd')
    const params = { course_section, day_of_week: String(day), class_no, teacher_id, cur_date }
    return this.api.nativeOpenPage('TimetableDetailPage', params)
  }

  getStudentTimetable() {
    const { school_year, school_term } = this
    return this.api.nativeOpenPage('TimetableStudentDetailPage', { school_year, school_term })
  }

  getDeptOrSpecialtyTimetable() {
    return this.api.nativeOpenPage('DepartmentSpecialtyTimetablePage', { dept_number: undefined })
  }

  private async initList() {
    const isWanted = this.asking('week')
    this.status = 'loading'
    const date = this.currentDate
    const day = Format(date, 'yyyy-MM-dd')
    const schedule = await this.readSchedule(day)
    if (!isWanted()) return
    this.status = schedule ? 'list' : 'catch'
    if (!schedule) return this.returnToShownWeek()

    const rows = schedule.data?.filter(Boolean) ?? []
    this.grid = gridOf(rows)
    this.current_week = new Date().getDay()
    if (rows[0]) this.setHeadings(rows[0].tch_week, rows[0].school_year, rows[0].school_term)
    else {
      // A week without courses has no row to tell its number.
      const answer = await this.api.select(
        reading('srv_tch_current_tchweek', [eq('calendar_date', day)], { order: [asc('id')] }),
      )
      if (!isWanted()) return
      if (!answer) return this.returnToShownWeek()
      const week = answer.data?.[0]
      if (week) this.setHeadings(week.tch_week, week.sch_year, week.sch_semester)
    }
    this.shown = { date, grid: this.grid }
  }

  /** Who has no schedule gets a week without rows. */
  private async readSchedule(day: string) {
    const user = await this.app.users.getSysUserInfo()
    if (!user && !this.isClassView) return undefined
    const [service, whose] = this.isClassView
      ? ([
          'srv_tch_current_week_class_schedule',
          eq('query_class_no', this.navParams.get('class_no')),
        ] as const)
      : ([ownSchedules[this.currentUserType as '1' | '2'], eq('user_number', user?.user_number)] as const)
    if (!service || !whose.value) return { data: [] }
    return this.api.select(reading(service, [eq('cur_date', day), whose], { order: [asc('course_section')] }))
  }

  /** Otherwise the next step would skip a week. */
  private returnToShownWeek() {
    this.currentDate = this.shown.date
    this.grid = this.shown.grid ?? this.grid
  }

  private setHeadings(tch_week: unknown, school_year?: string, school_term?: string) {
    const week = textOf(tch_week)
    const [currentMw, endMw] = week ? weekRange(this.currSYear?.begin_time, week) : ['', '']
    Object.assign(this, { currentMw, endMw }, week && { school_year, school_term })
    this.title = `我的课表(第${week || ' 0 '}周)`
    this.currentWeek = `第${week || 0}周`
  }
}

function complaintAbout(semesters: Response | undefined): string | undefined {
  if (!semesters) return '服务器或网络请求异常,请稍候再试!'
  if (!semesters.data) return semesters.resultMessage || '查询学年学期信息异常'
  return semesters.data.length ? undefined : '没有查询到学年学期信息！'
}
