import { asc, eq, reading, type Condition, type Row } from '../../backend/records'
import { Screen } from '../../ui/screen/Screen'
import { isPast, marked } from './clock'
import {
  booked,
  firstPage,
  inUse,
  loading,
  maintained,
  occupied,
  read,
  readRows,
  unitDetails,
  units,
  waiting,
} from './piano'

const mostHoursADay = 3

/** The hours of one room and day, of which the user picks a free one. */
export class PianoRoomOccupyDetails extends Screen {
  units: Row[] = []
  hasFailed = false
  selected?: Row
  readonly usedDate: string = this.navParams.get('use_date')
  readonly applyOrder = this.navParams.get('is_pro') === '是' ? '申请' : '预定'

  override ionViewDidLoad() {
    void this.load()
  }

  async load() {
    const conditions = [eq('use_date', this.usedDate), eq('piano_no', this.navParams.get('piano_no'))]
    const query = reading(unitDetails, conditions, { order: [asc('time_unit')], page: firstPage(14) })
    const answer = await this.app.stage.whileLoading(read(this.api, query), loading)
    this.hasFailed = !answer
    this.units = (answer?.data ?? []).map((unit) => marked(unit, this.usedDate, new Date()))
  }

  occupyPianoRoom(unit: Row) {
    if (!unit.user_state || [booked, occupied, inUse, maintained].includes(unit.user_state)) return
    if (isPast(unit, this.usedDate, new Date())) this.api.presentToast('当前琴房已过期')
    else this.selected = unit
  }

  async toNewPianoRoomApply() {
    const isCurrent = this.asking('limit')
    const userInfoObj = this.navParams.get('userInfoObj')
    const person = userInfoObj?.userNumber
    const held = await this.readHours(`${units}_order_time`, 'order_time', [
      eq('use_date', this.usedDate),
      eq('apply_person', person),
    ])
    if (!isCurrent()) return
    const pending = await this.readHours('srv_tch_piano_room_apply_time', 'apply_time', [
      eq('today', this.usedDate),
      eq('person_no', person),
      eq('proc_state', waiting),
    ])
    if (!isCurrent()) return

    if (held + pending >= mostHoursADay) this.api.presentToast('预定和申请总时长不能超过3小时！')
    else if (!this.selected?.id) this.api.presentToast('请选择空闲琴房')
    else await this.giveWayTo('PianoRoomApply', { pianoArg: this.selected, userInfoObj })
  }

  private async readHours(service: string, column: string, conditions: Condition[]): Promise<number> {
    const [row] = await readRows(this.api, reading(service, conditions, { order: [], page: firstPage(14) }))
    return Number(row?.[column]) || 0
  }
}
