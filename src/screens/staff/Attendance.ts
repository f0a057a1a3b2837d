import { asc, eq, reading } from '../../backend/records'
import { Screen } from '../../ui/screen/Screen'
import { boundsOf, createWeekNumber, isBefore, monthAfter, monthOf, type Month } from './month'
import type { Report } from './tables'

/** The user's own attendance, a month at a time. */
export class Attendance extends Screen {
  currentDate = monthOf(new Date())
  /** The reports of the visible month. After a failure, the user can still switch to another month. */
  reports = this.shows(() => this.readReports(this.currentDate))

  get realData() {
    return createWeekNumber(this.currentDate, this.reports.value ?? [])
  }

  getPrevMonth() {
    return this.show(monthAfter(this.currentDate, -1))
  }

  /** Shows the next month, or reads the current one again: later months have no reports. */
  getNextMonth() {
    const isPast = isBefore(this.currentDate, monthOf(new Date()))
    return this.show(monthAfter(this.currentDate, isPast ? 1 : 0))
  }

  getAttendanceDetail({ employee_id, attendance_date }: Report) {
    return this.api.nativeOpenPage('Attendancedetail', { currentDate: attendance_date, employee_id })
  }

  private show(month: Month) {
    this.currentDate = month
    return this.reports.refresh({ isOther: true })
  }

  private async readReports(month: Month) {
    const user = await this.app.users.getSysUserInfo()
    if (!user?.user_number) return undefined
    return this.api.select(
      reading(
        'srv_hr_attendance_day_report',
        [
          { colName: 'attendance_date', ruleType: 'between', value: boundsOf(month) },
          eq('user_number', user.user_number),
        ],
        {
          colNames: ['attendance_date', 'is_late_1st', 'is_leave_early_1st', 'employee_id', 'is_absenteeism'],
          order: [asc('attendance_date')],
        },
      ),
    )
  }
}
