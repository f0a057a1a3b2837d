import { asc, isAnswered, reading } from '../../backend/records'
import type { RowOf } from '../../backend/tables'
import { Screen } from '../../ui/screen/Screen'

/** When the school's lessons begin and end. */
export class CalendarDeatil extends Screen {
  dateList: RowOf<'srv_public_calendar_crs_time_setting'>[] = []

  override ionViewDidLoad() {
    void this.showOnceRead(() => this.loadDate())
  }

  private async loadDate(): Promise<boolean> {
    const answer = await this.api.post(
      reading('srv_public_calendar_crs_time_setting', undefined, {
        colNames: ['begin_time', 'end_time', 'section_no'],
        order: [asc('section_no')],
      }),
    )
    this.dateList = answer?.data?.filter(Boolean) ?? []
    return isAnswered(answer)
  }
}
