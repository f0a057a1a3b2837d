import { eq, reading } from '../../backend/records'
import { Screen } from '../../ui/screen/Screen'
import { isPast } from './clock'
import { inTurn, takeHour } from './due'
import { applyForHour, firstPage, halvesOf, isStudent, read, type UserInfoObj } from './piano'
import type { Hour } from './tables'

/** Asks why the user needs the chosen hour, then applies for the hour or books it at once. */
export class PianoRoomApply extends Screen<'PianoRoomApply'> {
  readonly pianoArg: Hour = this.navParams.get('pianoArg') ?? {}
  readonly userInfoObj: Partial<UserInfoObj> = this.navParams.get('userInfoObj') ?? {}
  readonly applyOrder = this.needsApproval ? '申请' : '预定'
  /** The price of the hour. It is neither shown nor charged, but the button waits for it. */
  price = this.shows(() => {
    const [begin, end] = halvesOf(this.pianoArg.time_unit)
    const ofHour = [eq('pianoroom_no', this.pianoArg.piano_no), eq('use_begin', begin), eq('use_end', end)]
    return read(this.api, reading('srv_tch_piano_room_price_set', ofHour, { order: [], page: firstPage(10) }))
  })
  useReason?: string
  /** The remark on the form. No column stores it. */
  remark = ''
  private isSent = false

  private get needsApproval() {
    return isStudent(this.userInfoObj) && this.pianoArg.is_pro === '是'
  }

  /** Closes if the hour ends while the form is open, for example overnight. */
  override ionViewDidLoad() {
    this.watchClock(
      () => isPast(this.pianoArg, String(this.pianoArg.use_date), new Date()),
      () => void this.leave('当前琴房已过期'),
    )
  }

  /** Closes without waiting for the response. The hub below shows the outcome, and then reads its lists again. */
  async submit() {
    if (this.isSent) return
    if (!this.userInfoObj.userNumber) return this.api.presentToast('用户信息异常,请稍候再试!')
    this.isSent = true
    const { id, piano_no, use_date, time_unit } = this.pianoArg
    const [use_begin, use_end] = halvesOf(time_unit)
    const use = {
      pianoroom_no: piano_no,
      person_no: this.userInfoObj.userNumber,
      today: use_date,
      use_begin,
      use_end,
      apply_reason: this.useReason,
      consumption_amount: '0.00',
    }
    const { app } = this
    void inTurn(() => (this.needsApproval ? applyForHour(app, use) : takeHour(app, { use, unit: id })))
    await this.close()
  }
}
