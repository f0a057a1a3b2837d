import { asc, eq, reading } from '../../backend/records'
import { statusAfter, type ListStatus } from '../../ui/lists/PagedList'
import { Screen } from '../../ui/screen/Screen'
import { boundsOf, createWeekNumber, isBefore, monthAfter, monthOf, type Month } from './month'
import type { Report } from './tables'

/** The user's own attendance, a month at a time. */
export class Attendance extends Screen {
  currentDate = monthOf(new Date())
  /** Of the month on show. Its bar stays usable after a failure. */
  status: ListStatus = 'loading'
  private reports: Report[] = []

  get realData() {
    return createWeekNumber(this.currentDate, this.reports)
  }

  override ionViewDidLoad() {
    void this.show(this.currentDate)
  }

  getPrevMonth() {
    return this.show(monthAfter(this.currentDate, -1))
  }

  /** There are no reports beyond the present month, which is only read again. */
  getNextMonth() {
    const isPast = isBefore(this.currentDate, monthOf(new Date()))
    return this.show(monthAfter(this.currentDate, isPast ? 1 : 0))
  }

  getAttendanceDetail({ employee_id, attendance_date }: Report) {
    return this.api.nativeOpenPage('Attendancedetail', { currentDate: attendance_date, employee_id })
  }

  async show(month: Month) {
    const isWanted = this.asking('month')
    this.currentDate = month
    this.reports = []
    this.status = 'loading'
    const answer = await this.readReports(month)
    if (!isWanted()) return
    this.reports = answer?.data ?? []
    this.status = statusAfter(answer)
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
