import { desc, isAnswered } from '../../backend/records'
import { isStudent, type SysUser } from '../../backend/users'
import { Screen } from '../../ui/screen/Screen'
import { balanceRead, noMeter, noUser, type Kind } from './kinds'
import { Valve } from './Valve'
import type { Balance } from './tables'

/** The meters of the user's room: water and electricity for students, electricity alone for staff. */
export class MeterPage extends Screen {
  meters: Record<Kind, Balance> = { 冷水表: {}, 热水表: {}, 电表: {} }
  valve: Valve = new Valve(this.app, () => this.meters.热水表.meter_no)

  get shown(): Kind[] {
    return isStudent(this.app.users.user) ? ['冷水表', '热水表', '电表'] : ['电表']
  }

  override ionViewDidLoad() {
    this.initfn()
    this.subscribe('paymoney_back', () => this.initfn())
    this.subscribe('hotwater_reload', () => void this.valve.selectstatu())
  }

  initfn() {
    void this.showOnceRead(() => this.readMeters())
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

  /** True as soon as one read is answered: a slow meter must not hold back the cards of the others. */
  private async readMeters(): Promise<boolean> {
    const user = await this.app.users.getSysUserInfo()
    if (!user?.user_number) {
      this.api.mention(noUser)
      return !!user // an empty account row is kept, so a retry would not read it again
    }
    if (!this.api.thirdUrl) return true
    const reads = this.shown.map((kind) =>
      kind === '电表' ? this.readElectricity(user) : this.readWater(kind, user),
    )
    return isAnyTrue(reads)
  }

  private async readWater(kind: Kind, user: SysUser) {
    const isWanted = this.asking(kind)
    const answer = await this.api.post(balanceRead(kind, user))
    if (!answer || !isWanted()) return false
    if (!answer.data) this.api.mention(answer.resultMessage)
    else if (this.take(kind, answer.data) && kind === '热水表') void this.valve.selectstatu()
    return isAnswered(answer)
  }

  private async readElectricity(user: SysUser) {
    const isWanted = this.asking('电表')
    const newest = { order: [desc('create_time')], page: { pageNo: 1, rownumber: 2 } }
    const answer = await this.api.post(balanceRead('电表', user, newest))
    if (!isWanted()) return false
    if (answer?.data) this.take('电表', answer.data)
    this.api.mention(answer?.data ? answer.resultMessage : '无权限或服务器异常，详情请联系管理员')
    return isAnswered(answer)
  }

  private take(kind: Kind, [meter]: Balance[]): boolean {
    if (meter) this.meters[kind] = meter
    else this.api.mention(noMeter(kind))
    return !!meter
  }
}

/** Resolves with the first true, without waiting for the rest. */
function isAnyTrue(outcomes: Promise<boolean>[]): Promise<boolean> {
  const atLast = Promise.all(outcomes).then((all) => all.includes(true))
  return Promise.race(outcomes.map(async (outcome) => (await outcome) || atLast))
}
