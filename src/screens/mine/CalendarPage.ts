import { eq, reading } from '../../backend/records'
import { firstRow } from '../../backend/Fact'
import { Screen } from '../../ui/screen/Screen'
import { holidaysIn, weeksOf, type MonthHoliday } from './calendar'

/** The school's year, a month at a time, with its holidays and activities. */
export class CalendarPage extends Screen {
  nowDate = new Date()
  today = this.nowDate
  semester = this.shows(
    () =>
      this.api.select(
        reading('srv_public_calendar_semester_setting', [eq('current_use', '可用')], {
          colNames: ['begin_time', 'end_time', 'semester_title'],
        }),
      ),
    { as: firstRow, isOnDemand: true },
  )
  plans = this.shows(() => {
    void this.semester.refresh() // the semester has no panel, so a retry of the plans reads it too
    return this.api.select(
      reading('srv_public_calendar_time_plan_setting', undefined, {
        colNames: ['begin_time', 'end_time', 'plan_title', 'plan_type'],
      }),
    )
  })

  override ionViewDidLoad() {
    this.onNewDay(() => (this.today = new Date()))
  }

  get currentMonth(): Date[][] {
    return weeksOf(this.nowDate)
  }

  get monthHoliday(): MonthHoliday[] {
    return holidaysIn(this.currentMonth.flat(), this.plans.value ?? [])
  }

  setLastMonth() {
    this.showMonth(-1)
  }

  setNextMonth() {
    this.showMonth(1)
  }

  private showMonth(step: number) {
    this.nowDate = new Date(this.nowDate.getFullYear(), this.nowDate.getMonth() + step, 1)
    void this.plans.refresh()
  }
}
