import { asc, eq, reading } from '../../backend/records'
import { Screen } from '../../ui/screen/Screen'

/** The valid punches of one day: the times at which the user clocked in or out. */
export class Attendancedetail extends Screen<'Attendancedetail'> {
  punches = this.shows(() => {
    const { currentDate, employee_id } = this.navParams.data
    return this.api.select(
      reading(
        'srv_hr_attendance_info_record',
        [eq('attendance_date', currentDate), eq('employee_id', employee_id), eq('state', '有效')],
        { colNames: ['attendance_time'], order: [asc('attendance_time')] },
      ),
    )
  })
}
