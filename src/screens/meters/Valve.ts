import { eq, reading, textOf, type Condition, type Row } from '../../backend/records'
import type { Services } from '../../backend/services'
import { write } from '../../backend/writes'

/** The hot-water valve. One account of a room holds it at a time, so it shows as open only to that one. */
export class Valve {
  /** True while it is closed. */
  con = false
  /** Counts reads and successful switches: either outdates the reads that are still under way. */
  private turn = 0

  constructor(
    private app: Services,
    private meterNo: () => unknown,
  ) {}

  async selectstatu() {
    const meter = eq('meter_no', this.meterNo())
    if (!meter.value) return
    const turn = ++this.turn
    const uid = await this.app.stored.get('user_id')

    const setting = await this.read('srv_rear_hep_meter_cfg', [meter])
    if (!setting || turn !== this.turn) return
    if (setting.water_switch_status !== '未知') {
      this.con = isClosedBySetting(setting, uid) ?? this.con
      return
    }
    // Asking the meter itself is slow, so it is done only when the server doesn't know.
    const status = await this.read('srv_meter_real_time', [meter, eq('read_type', '状态')])
    if (status && turn === this.turn) this.con = isClosedByStatus(status, uid)
  }

  /** A second tap is let through: it names the same target, since only an answer changes the state. */
  async switchchange() {
    const { api } = this.app
    const meter = eq('meter_no', this.meterNo())
    if (!meter.value) return
    const { isStored, answer } = await write(
      this.app,
      {
        serviceName: 'srv_meter_valve_control',
        queryMethod: 'update',
        interfaceName: 'update',
        modle: 'third',
        condition: [meter, eq('state', this.con ? '开' : '关')],
      },
      { successBy: 'state' },
    )
    const message = textOf(answer?.resultMessage)
    if (!isStored || !['开闸成功', '关闸成功'].includes(message)) return
    const isClosed = message === '关闸成功'
    api.presentToast(isClosed === this.con ? `当前水表已经是${isClosed ? '关闭' : '打开'}状态!` : message)
    this.con = isClosed
    this.turn++
  }

  private async read(service: string, conditions: Condition[]): Promise<Row | undefined> {
    const answer = await this.app.api.post(reading(service, conditions, { modle: 'third' }))
    if (answer && !answer.data) this.app.api.mention(answer.resultMessage)
    return answer?.data?.[0]
  }
}

/** Undefined for a status that says neither. */
function isClosedBySetting({ water_switch_status, uid: holder }: Row, uid?: string): boolean | undefined {
  if (water_switch_status === '关') return true
  return water_switch_status === '开' ? !isHeldBy(holder, uid) : undefined
}

function isClosedByStatus({ 阀门状态: status, 用户号: holder }: Row, uid?: string): boolean {
  return status !== '开' || !isHeldBy(holder, uid)
}

const isHeldBy = (holder: unknown, uid?: string) => !!uid && textOf(holder) === uid
