import { asc, eq, isAnswered, reading, type Row } from '../../backend/records'
import { Screen } from '../../ui/screen/Screen'

/** The valid punches of one day. */
export class Attendancedetail extends Screen {
  punches: Row[] = []

  override ionViewDidLoad() {
    const { currentDate, employee_id } = this.navParams.data
    // Without both, the server would answer with other people's punches.
    if (currentDate && employee_id) void this.showOnceRead(() => this.readPunches(currentDate, employee_id))
  }

  private async readPunches(currentDate: string, employee_id: unknown): Promise<boolean> {
    const answer = await this.api.select(
      reading(
        'srv_hr_attendance_info_record',
        [eq('attendance_date', currentDate), eq('employee_id', employee_id), eq('state', '有效')],
        { colNames: ['attendance_time'], order: [asc('attendance_time')] },
      ),
    )
    this.punches = (answer?.data ?? []).map((punch, index) => ({ ...punch, count: index + 1 }))
    return isAnswered(answer)
  }
}
