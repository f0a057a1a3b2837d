import { PagedList } from '../../ui/PagedList'
import { Screen } from '../../ui/Screen'

/** When the school's lessons begin and end. */
export class CalendarDeatil extends Screen {
  dateList = new PagedList(() => this.loadDate())

  override ionViewDidLoad() {
    void this.dateList.refresh()
  }

  private loadDate() {
    return this.api.post({
      serviceName: 'srv_public_calendar_crs_time_setting_select',
      queryMethod: 'select',
      colNames: ['begin_time', 'end_time', 'section_no'],
      order: [{ colName: 'section_no', orderType: 'asc' }],
    })
  }
}
