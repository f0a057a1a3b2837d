import { changing, eq, isAnswered, reading, readingOne, type Response } from '../../backend/records'
import type { RowOf } from '../../backend/tables'
import { Screen } from '../../ui/screen/Screen'
import type { MyNotice } from './notice'

type Receipt = RowOf<'srv_sys_public_receive_user'>

/** One notice. Opening it marks it read; if the sender asks for a receipt, the reader can sign it off. */
export class NoticeDetailPage extends Screen {
  noteId = this.navParams.get('id')
  /** Starts as the list's row, so that the notice can be read offline. */
  showDetail: MyNotice = { ...this.navParams.data }
  /** The delivery of this notice to this user. */
  private receiver?: Receipt = undefined
  private isSignedOff = false

  override ionViewDidLoad() {
    // A push notification carries only the notice's id.
    void (this.showDetail.title ? this.load() : this.showOnceRead(() => this.load()))
  }

  private load(): Promise<boolean> {
    const isRead = this.getNoticeInfoDetailData()
    void this.getNoticeIsQianshou()
    void this.updateReceiver({ info_status: '已读' })
    return isRead
  }

  override ionViewDidLeave() {
    this.app.events.publish('notice_detail_tolist')
  }

  /** Hidden once either the notice or its delivery row says signed off: one may lag behind. */
  get btnIsShow(): boolean {
    const isSigned = [this.showDetail, this.receiver].some((row) => row?.biz_status === '已签收')
    return this.showDetail.is_receipt === '需要' && !isSigned && !this.isSignedOff
  }

  async receipt() {
    const answer = await this.updateReceiver({ biz_status: '已签收' })
    if (answer?.resultCode !== 'SUCCESS') {
      return this.api.presentToast('签收失败，请重试或者联系管理员!')
    }
    this.api.presentToast('签收成功')
    this.isSignedOff = true // stays true even if an older read answers later
    this.app.events.publish('notice_detail_tolist')
  }

  private async getNoticeInfoDetailData(): Promise<boolean> {
    const answer = await this.ask()
    if (!isAnswered(answer)) return false
    // A notice that the server no longer gives was withdrawn: the list's copy goes too.
    this.showDetail = answer.data?.[0] ?? {}
    return true
  }

  private async ask() {
    if (!this.noteId) return {} // the server ignores an empty condition and would send any notice
    return this.api.post(
      reading('srv_mynotice_send', [eq('id', this.noteId)], {
        queryMethod: 'selectByUser',
        page: { pageNo: 1, rownumber: 3 },
      }),
    )
  }

  private async getNoticeIsQianshou() {
    const condition = await this.ownDelivery()
    if (!condition) return
    this.receiver = await this.api.post(readingOne('srv_sys_public_receive_user', condition))
  }

  private async updateReceiver(data: Receipt): Promise<Response | undefined> {
    const condition = await this.ownDelivery()
    return condition && this.api.post(changing('srv_sys_public_receive_user', condition, data))
  }

  /** The condition for the user's delivery row. Undefined after logout: it could match everybody's. */
  private async ownDelivery() {
    const user_number = await this.app.stored.get('login_name')
    return this.noteId && user_number ? [eq('fk_id', this.noteId), eq('user_number', user_number)] : undefined
  }
}
