import { firstRow, itself } from '../../backend/Fact'
import { changing, eq, reading, readingOne, type Response } from '../../backend/records'
import { Screen } from '../../ui/screen/Screen'
import type { MyNotice } from './notice'

const deliveries = 'srv_sys_public_receive_user'

/** One notice. Opening it marks it as read. If the sender asks for a receipt, the user confirms it with "签收". */
export class NoticeDetailPage extends Screen<'NoticeDetailPage'> {
  private noteId = this.navParams.get('id')
  /** The notice. If the server no longer has it, it was withdrawn, and the copy from the list disappears too. */
  notice = this.shows(() => this.readNotice(), { as: firstRow })
  /** The delivery of this notice to this user. */
  private delivery = this.shows(() => this.readDelivery(), { as: itself, isOnDemand: true })

  override ionViewDidLoad() {
    const listed = { ...this.navParams.data }
    // Shows the copy from the list, also offline. A push notification has only the notice's id.
    if (listed.title) this.notice.set(listed)
  }

  override ionViewDidLeave() {
    this.app.events.publish('notice_detail_tolist')
  }

  /** Whether "签收" shows. Not if the notice or its delivery row says "已签收": the other row may be out of date. */
  get btnIsShow(): boolean {
    const { value: notice } = this.notice
    const isSigned = [notice, this.delivery.value].some((row) => row?.biz_status === '已签收')
    return notice?.is_receipt === '需要' && !isSigned
  }

  async receipt() {
    const failureTip = '签收失败，请重试或者联系管理员!'
    const condition = await this.ownDelivery()
    if (!condition) return this.api.presentToast(failureTip)
    const { isStored, answer } = await this.write(changing(deliveries, condition, { biz_status: '已签收' }), {
      successBy: 'resultCode',
      failureTip,
      locks: false, // the user can go on reading
    })
    if (!answer) void this.delivery.refresh() // to see whether it was stored
    if (!isStored) return
    this.api.presentToast('签收成功')
    this.delivery.set({ biz_status: '已签收' }) // an older read that answers later is dropped
    this.app.events.publish('notice_detail_tolist')
  }

  private async markRead() {
    const condition = await this.ownDelivery()
    if (condition) await this.api.post(changing(deliveries, condition, { info_status: '已读' }))
  }

  private readNotice(): Promise<Response<MyNotice> | undefined> {
    void this.delivery.refresh()
    void this.markRead()
    return this.api.select(
      reading('srv_mynotice_send', [eq('id', this.noteId)], {
        queryMethod: 'selectByUser',
        page: { pageNo: 1, rownumber: 3 },
      }),
    )
  }

  private async readDelivery() {
    const condition = await this.ownDelivery()
    return condition && this.api.post(readingOne(deliveries, condition))
  }

  /** Returns the condition for the user's delivery row. Undefined after a logout: it could match other users' rows. */
  private async ownDelivery() {
    const user_number = await this.app.stored.get('login_name')
    return this.noteId && user_number ? [eq('fk_id', this.noteId), eq('user_number', user_number)] : undefined
  }
}
