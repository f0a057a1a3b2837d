import type { Row } from '../../backend/records'
import { write } from '../../backend/writes'
import { Screen } from '../../ui/Screen'
import { balanceRead, isKind, noMeter, noUser, type Kind } from './kinds'
import { Valve } from './Valve'

/** One meter's facts; for hot water also the valve and the binding of the user's card. */
export class MeterPanel extends Screen {
  kind?: Kind
  meter: Row = {}
  valve: Valve = new Valve(this.app, () => this.meter.meter_no)

  override ionViewDidLoad() {
    this.atEnd(() => this.app.events.publish('hotwater_reload'))
    void this.initfn()
  }

  private async initfn() {
    const { user } = this.app.users
    const kind: unknown = this.navParams.get('name')
    if (!user?.user_number) return this.api.presentToast(noUser)
    if (!isKind(kind)) return this.api.presentToast('无法获取控制面板信息，详情请联系管理员')
    this.kind = kind

    const isWanted = this.asking('meter')
    const answer = await this.api.post(balanceRead(kind, user))
    if (!answer || !isWanted()) return
    const meter = answer.data?.[0]
    if (!meter) return this.api.presentToast(answer.data ? noMeter(kind) : answer.resultMessage)
    this.meter = meter
    if (kind === '热水表') await this.valve.selectstatu()
  }

  async rebindHot() {
    const { user_number, card_no } = this.app.users.user ?? {}
    if (!card_no) return this.api.presentToast('没有您绑定的卡片信息,请确认是否绑卡!')
    if (!this.api.thirdUrl) return
    const { isStored, answer } = await write(this.api, {
      serviceName: 'srv_hotmeter_bind',
      queryMethod: 'add',
      interfaceName: 'add',
      modle: 'third',
      data: [{ user_number, card_no }],
    })
    if (isStored) this.api.presentToast(answer?.resultMessage)
  }
}
