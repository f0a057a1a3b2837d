import { adding, isAnswered } from '../../backend/records'
import type { SysUser } from '../../backend/users'
import { Screen } from '../../ui/screen/Screen'
import { balanceRead, isKind, noMeter, noUser, type Kind } from './kinds'
import { Valve } from './Valve'
import type { Balance } from './tables'

/** One meter's facts; for hot water also the valve and the binding of the user's card. */
export class MeterPanel extends Screen {
  kind?: Kind
  meter: Balance = {}
  valve: Valve = new Valve(this.app, () => this.meter.meter_no)

  override ionViewDidLoad() {
    this.atEnd(() => this.app.events.publish('hotwater_reload'))
    void this.showOnceRead(() => this.initfn())
  }

  private async initfn() {
    const user = await this.app.users.getSysUserInfo()
    const kind: unknown = this.navParams.get('name')
    if (!user?.user_number) {
      this.api.mention(noUser)
      return !!user // an empty account row is kept, so a retry would not read it again
    }
    if (isKind(kind)) return this.readMeter(kind, user)
    this.api.presentToast('无法获取控制面板信息，详情请联系管理员')
    return true
  }

  private async readMeter(kind: Kind, user: SysUser) {
    this.kind = kind
    const isWanted = this.asking('meter')
    const answer = await this.api.post(balanceRead(kind, user))
    // At a school without a hardware address no retry could help.
    if (!answer || !isWanted()) return !this.api.thirdUrl
    const meter = answer.data?.[0]
    if (meter) this.meter = meter
    else this.api.mention(answer.data ? noMeter(kind) : answer.resultMessage)
    if (kind === '热水表') void this.valve.selectstatu()
    return isAnswered(answer)
  }

  async rebindHot() {
    const { user_number, card_no } = this.app.users.user ?? {}
    if (!card_no) return this.api.presentToast('没有您绑定的卡片信息,请确认是否绑卡!')
    if (!this.api.thirdUrl) return
    const { isStored, answer } = await this.write({
      ...adding('srv_hotmeter_bind', [{ user_number, card_no }]),
      queryMethod: 'add',
      modle: 'third',
    })
    if (isStored) this.api.presentToast(answer?.resultMessage)
  }
}
