import { eq, reading } from '../../backend/records'
import { PagedList } from '../../ui/lists/PagedList'
import { Screen } from '../../ui/screen/Screen'
import { holidaysIn, weeksOf, type MonthHoliday, type TimePlanSetting } from './calendar'

/** The school's year, a month at a time, with its holidays and activities. */
export class CalendarPage extends Screen {
  nowDate = new Date()
  title = ''
  plans = new PagedList<TimePlanSetting>(() => this.initTimePlan(), true)

  get currentMonth(): Date[][] {
    return weeksOf(this.nowDate)
  }

  get monthHoliday(): MonthHoliday[] {
    return holidaysIn(this.currentMonth.flat(), this.plans.rows)
  }

  override ionViewDidLoad() {
    this.load()
  }

  load() {
    void this.init()
    void this.plans.refresh()
  }

  setLastMonth() {
    this.showMonth(-1)
  }

  setNextMonth() {
    this.showMonth(1)
  }

  private showMonth(step: number) {
    this.nowDate = new Date(this.nowDate.getFullYear(), this.nowDate.getMonth() + step, 1)
    this.load()
  }

  private async init() {
    const answer = await this.api.post(
      reading('srv_public_calendar_semester_setting', [eq('current_use', '可用')], {
        colNames: ['begin_time', 'end_time', 'semester_title'],
      }),
    )
    this.title = answer?.data?.[0]?.semester_title ?? this.title
  }

  private initTimePlan() {
    return this.api.post(
      reading('srv_public_calendar_time_plan_setting', undefined, {
        colNames: ['begin_time', 'end_time', 'plan_title', 'plan_type'],
      }),
    )
  }
}
