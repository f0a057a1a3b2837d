import { desc, eq, ne, reading } from '../../backend/records'
import { KeptList } from '../../ui/lists/KeptList'
import { Screen } from '../../ui/screen/Screen'
import type { MyNotice } from './notice'

type Segment = '未读' | '已读'

/** The notices sent to the signed-in user. */
export class NoticeListPage extends Screen {
  segment: Segment = '未读'
  lists = {
    未读: this.noticeList('未读'),
    已读: this.noticeList('已读'),
  }

  override async ionViewDidLoad() {
    this.lists.未读.onAnswer = (_, unread) => this.tellBadge(unread)
    this.subscribe('notice_arrived_tolist', () => void this.lists.未读.reread())
    this.subscribe('notice_detail_tolist', () => {
      for (const list of Object.values(this.lists)) void list.reread()
    })
    await Promise.all([this.lists.未读.showKept(), this.lists.已读.showKept()])
    await this.initbasic()
  }

  /** Retries a failed load when the user returns to this tab. */
  override ionViewWillEnter() {
    if (this.lists[this.segment].status === 'catch') void this.initbasic()
  }

  async initbasic() {
    await Promise.all([this.lists.未读.refresh(), this.lists.已读.refresh()])
  }

  /** For pull-to-refresh and the retry panel. After a lost connection, both lists need loading. */
  async refreshShown() {
    const list = this.lists[this.segment]
    await (list.status === 'catch' ? this.initbasic() : list.refresh())
  }

  onPushDetail(notice: MyNotice) {
    return this.api.nativeOpenPage('NoticeDetailPage', { ...notice })
  }

  /** Updates the tab's badge after every response of the unread list. */
  private tellBadge(unread: MyNotice[]) {
    if (unread.length) this.app.events.publish('toNotice')
    else if (!this.lists.未读.rows.length) this.app.events.publish('noNotice')
  }

  private noticeList(segment: Segment): KeptList<MyNotice> {
    const isUnread = segment === '未读'
    const status = isUnread ? ne('info_status', '已读') : eq('info_status', '已读')
    const ask = (pageNo: number, pages: number) =>
      this.api.select(
        reading('srv_mynotice_send', [status], {
          queryMethod: 'selectByUser',
          page: { pageNo, rownumber: 10 * pages },
          order: [desc('sen_time')],
        }),
      )
    return new KeptList(ask, {
      stored: this.app.stored,
      key: isUnread ? 'notice_noread_list' : 'notice_Yesread_list',
      canEmpty: isUnread,
    })
  }
}
