import { isAnswered, type Row } from '../../backend/records'
import { Screen } from '../../ui/screen/Screen'

/** When the school's lessons begin and end. */
export class CalendarDeatil extends Screen {
  dateList: Row[] = []

  override ionViewDidLoad() {
    void this.showOnceRead(() => this.loadDate())
  }

  private async loadDate(): Promise<boolean> {
    const answer = await this.api.post({
      serviceName: 'srv_public_calendar_crs_time_setting_select',
      queryMethod: 'select',
      colNames: ['begin_time', 'end_time', 'section_no'],
      order: [{ colName: 'section_no', orderType: 'asc' }],
    })
    this.dateList = answer?.data?.filter(Boolean) ?? []
    return isAnswered(answer)
  }
}
