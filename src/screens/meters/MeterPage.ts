import { desc, type Row } from '../../backend/records'
import { isStudent, type SysUser } from '../../backend/users'
import { Screen } from '../../ui/Screen'
import { balanceRead, noMeter, noUser, type Kind } from './kinds'
import { Valve } from './Valve'

/** The meters of the user's room: water and electricity for students, electricity alone for staff. */
export class MeterPage extends Screen {
  meters: Record<Kind, Row> = { 冷水表: {}, 热水表: {}, 电表: {} }
  valve: Valve = new Valve(this.app, () => this.meters.热水表.meter_no)
  private isUnanswered = false

  /** Nothing is known of any meter, which must not look like a balance of 0.00. */
  get hasFailed() {
    return this.isUnanswered && Object.values(this.meters).every((meter) => !meter.meter_no)
  }

  get shown(): Kind[] {
    return isStudent(this.app.users.user) ? ['冷水表', '热水表', '电表'] : ['电表']
  }

  override ionViewDidLoad() {
    this.initfn()
    this.subscribe('paymoney_back', () => this.initfn())
    this.subscribe('hotwater_reload', () => void this.valve.selectstatu())
  }

  initfn() {
    const { user } = this.app.users
    if (!user?.user_number) return this.api.presentToast(noUser)
    if (!this.api.thirdUrl) return
    for (const kind of this.shown)
      void (kind === '电表' ? this.readElectricity(user) : this.readWater(kind, user))
  }

  topay() {
    return this.api.nativeOpenPage('MeterHelpPage', {})
  }

  /** The records. */
  JumpPage(kind: Kind) {
    const records = {
      冷水表: 'coldWaterMeterManagementList',
      热水表: 'hotwaterMeterManagementList',
      电表: isStudent(this.app.users.user)
        ? 'electornicMeterManagementList'
        : 'electornicMeterManagementStaffList',
    }
    return this.api.nativeOpenPage(records[kind], {})
  }

  /** The control panel. */
  JumpPage1(kind: Kind) {
    return this.api.nativeOpenPage('MeterPanel', { pagename: this.meters[kind].meter_no, name: kind })
  }

  /** The top-up. */
  async JumpPage2(kind: Kind) {
    const meter = this.meters[kind]
    if (kind === '热水表' && meter.bind_status !== '成功') {
      return this.api.presentToast('您的卡片绑定状态异常,请进入控制面板确认卡片绑定成功再进行充值!')
    }
    if (!Object.keys(meter).length) return this.api.presentToast(`没有查到您的${kind}信息,暂时无法充值!`)
    await this.api.nativeOpenPage('LifePay', { meterNo: meter.meter_no, name: kind, list: { ...meter } })
  }

  private async readWater(kind: Kind, user: SysUser) {
    const isWanted = this.asking(kind)
    const answer = await this.api.post(balanceRead(kind, user))
    if (!answer || !isWanted()) return
    if (!answer.data) return this.api.presentToast(answer.resultMessage)
    if (this.take(kind, answer.data) && kind === '热水表') await this.valve.selectstatu()
  }

  private async readElectricity(user: SysUser) {
    const isWanted = this.asking('电表')
    const newest = { order: [desc('create_time')], page: { pageNo: 1, rownumber: 2 } }
    const answer = await this.api.post(balanceRead('电表', user, newest))
    if (!isWanted()) return
    this.isUnanswered = !answer
    if (!answer?.data) return this.api.presentToast('无权限或服务器异常，详情请联系管理员')
    this.take('电表', answer.data)
    this.api.presentToast(answer.resultMessage)
  }

  private take(kind: Kind, [meter]: Row[]): boolean {
    if (meter) this.meters[kind] = meter
    else this.api.presentToast(noMeter(kind))
    return !!meter
  }
}
