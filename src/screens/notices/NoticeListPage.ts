import type { Response } from '../../backend/records'
import { PagedList } from '../../ui/PagedList'
import { Screen } from '../../ui/Screen'
import type { MyNotice } from './notice'

type Segment = '未读' | '已读'
const caches = { 未读: 'notice_noread_list', 已读: 'notice_Yesread_list' } as const

/** The notices sent to the signed-in user. Each list shows at once what it held the last time. */
export class NoticeListPage extends Screen {
  segment: Segment = '未读'
  lists = {
    未读: new PagedList<MyNotice>((page) => this.getNoticeDataList('未读', page), true),
    已读: new PagedList<MyNotice>((page) => this.getNoticeDataList('已读', page), true),
  }

  override async ionViewDidLoad() {
    this.subscribe('notice_arrived_tolist', () => void this.refresh('未读'))
    this.subscribe('notice_detail_tolist', () => void this.initbasic())
    await Promise.all([this.loadCache('未读'), this.loadCache('已读')])
    await this.initbasic()
  }

  async initbasic() {
    await Promise.all([this.refresh('未读'), this.refresh('已读')])
  }

  /** What a pull or a tap on the failure panel asks for: without a connection, both lists are missing. */
  async refreshShown() {
    await (this.lists[this.segment].status === 'catch' ? this.initbasic() : this.refresh(this.segment))
  }

  onPushDetail(notice: MyNotice) {
    return this.api.nativeOpenPage('NoticeDetailPage', { ...notice })
  }

  private async loadCache(segment: Segment) {
    this.lists[segment].showCached(await this.app.stored.rows<MyNotice>(caches[segment]))
  }

  private async refresh(segment: Segment) {
    const isWanted = this.asking(segment)
    const answer = await this.lists[segment].refresh()
    if (!isWanted()) return // after a logout, nothing may be kept for the next user
    if (answer?.data?.length) await this.app.stored.set(caches[segment], JSON.stringify(answer.data))
    else if (answer && segment === '未读') this.app.events.publish('noNotice')
  }

  private async getNoticeDataList(segment: Segment, pageNo: number): Promise<Response | undefined> {
    const answer = await this.api.post({
      serviceName: 'srv_mynotice_send_select',
      queryMethod: 'selectByUser',
      colNames: ['*'],
      page: { pageNo, rownumber: 10 },
      condition: [{ colName: 'info_status', ruleType: segment === '未读' ? 'ne' : 'eq', value: '已读' }],
      order: [{ colName: 'sen_time', orderType: 'desc' }],
    })
    const hasRows = !!answer?.data?.length
    if (segment === '未读' && hasRows) this.app.events.publish('toNotice')
    // What was read stays read: an empty first page takes nothing away.
    const isNews = hasRows || pageNo > 1 || segment === '未读' || !this.lists.已读.rows.length
    return isNews ? answer : undefined
  }
}
