import { Fact, firstRow } from '../../backend/Fact'
import { changing, eq, reading, textOf, type ConditionOf, type Query } from '../../backend/records'
import type { Service } from '../../backend/tables'
import { write } from '../../backend/writes'
import type { Screen } from '../../ui/screen/Screen'
import type { Balance } from './tables'

/** The hot-water valve of a room. It shows as open only to the user who has opened it. */
export class Valve {
  /** Whether the valve is closed. Not known until there is a response. */
  closed: Fact<boolean>

  constructor(
    private screen: Screen,
    private meter: Fact<Balance>,
  ) {
    this.closed = Fact.of(({ meter_no }, isWanted) => this.read(meter_no, isWanted), {
      after: meter,
      as: ({ isClosed }) => isClosed,
    })
  }

  private get app() {
    return this.screen.app
  }

  /** Opens or closes the valve. A second tap is harmless: until the response it sends the same target state. */
  async switchchange() {
    const { api } = this.app
    const meter = eq('meter_no', this.meter.value?.meter_no)
    const isClosed = this.closed.value
    if (!meter.value || isClosed === undefined) return
    const command: Query = {
      ...changing('srv_meter_valve_control', [meter, eq('state', isClosed ? '开' : '关')], {}),
      queryMethod: 'update',
      modle: 'third',
      data: undefined, // the conditions contain everything
    }
    const sending = write(this.app, command, { silenceTip: '没有收到答复，请查看阀门的状态' })
    const { isStored, answer } = await this.screen.whileSending(sending, { locks: false })
    if (this.screen.isOver) this.app.events.publish('hotwater_reload') // the screen below still shows the old state
    if (!answer) return this.closed.refresh() // the valve may have been switched all the same
    const message = textOf(answer.resultMessage)
    if (!isStored || !['开闸成功', '关闸成功'].includes(message)) return
    const isNowClosed = message === '关闸成功'
    const isNews = isNowClosed !== this.closed.value
    api.presentToast(isNews ? message : `当前水表已经是${isNowClosed ? '关闭' : '打开'}状态!`)
    this.closed.set(isNowClosed)
  }

  private async read(meter_no: unknown, isWanted: () => boolean): Promise<{ isClosed: boolean } | undefined> {
    if (!meter_no) return undefined
    const meter = eq('meter_no', meter_no)
    const uid = await this.app.stored.get('user_id')
    const answer = await this.ask('srv_rear_hep_meter_cfg', [meter])
    if (!answer || !isWanted()) return undefined
    const { water_switch_status: setting, uid: holder } = firstRow(answer) ?? {}
    if (setting === '关') return { isClosed: true }
    if (setting === '开') return { isClosed: !isHeldBy(holder, uid) }
    // Asking the meter itself is slow, so it is done only when the server doesn't know.
    const report =
      setting === '未知' && (await this.ask('srv_meter_real_time', [meter, eq('read_type', '状态')]))
    const status = report && firstRow(report)
    if (status) return { isClosed: status.阀门状态 !== '开' || !isHeldBy(status.用户号, uid) }
    // The state is unknown, so the last known one stays. Without one the valve counts as closed: a tap then opens it,
    // and never closes another user's.
    return { isClosed: this.closed.value ?? true }
  }

  private async ask<Of extends Service>(service: Of, conditions: ConditionOf<Of>[]) {
    const answer = await this.app.api.post(reading(service, conditions, { modle: 'third' }))
    if (answer && !answer.data) this.app.api.mention(answer.resultMessage)
    return answer
  }
}

const isHeldBy = (holder: unknown, uid?: string) => !!uid && textOf(holder) === uid
