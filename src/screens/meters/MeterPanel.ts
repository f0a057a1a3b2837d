import { adding } from '../../backend/records'
import { isKind, withoutMeter } from './kinds'
import { MeterScreen } from './MeterScreen'
import { Valve } from './Valve'

/** The control panel of one meter. For hot water it has the valve and the binding of the user's card. */
export class MeterPanel extends MeterScreen<'MeterPanel'> {
  kind = [this.navParams.get('name')].find(isKind)
  meter = this.meterOf(this.kind, { empty: this.kind && withoutMeter(this.kind) })
  valve = this.kind === '热水表' ? new Valve(this, this.meter) : undefined

  override ionViewDidLoad() {
    this.atEnd(() => this.app.events.publish('hotwater_reload'))
    if (!this.kind) this.api.presentToast('无法获取控制面板信息，详情请联系管理员')
  }

  async rebindHot() {
    const { user_number, card_no } = this.app.users.user ?? {}
    if (!card_no) return this.api.presentToast('没有您绑定的卡片信息,请确认是否绑卡!')
    if (!this.api.thirdUrl) return
    const binding = {
      ...adding('srv_hotmeter_bind', [{ user_number, card_no }]),
      queryMethod: 'add',
      modle: 'third',
    } as const
    const { isStored, answer } = await this.write(binding, { once: false })
    if (isStored) this.api.presentToast(answer?.resultMessage)
    await this.meter.refresh() // also without a response: the card may be bound
  }
}
