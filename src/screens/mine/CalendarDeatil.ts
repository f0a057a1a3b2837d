import { asc, reading } from '../../backend/records'
import { Screen } from '../../ui/screen/Screen'

/** When the school's lessons begin and end. */
export class CalendarDeatil extends Screen {
  dateList = this.shows(() =>
    this.api.select(
      reading('srv_public_calendar_crs_time_setting', undefined, {
        colNames: ['begin_time', 'end_time', 'section_no'],
        order: [asc('section_no')],
      }),
    ),
  )
}
