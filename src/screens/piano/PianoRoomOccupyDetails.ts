import { asc, eq, reading, textOf } from '../../backend/records'
import { Screen } from '../../ui/screen/Screen'
import { isPast, marked } from './clock'
import { inTurn } from './due'
import { booked, firstPage, inUse, maintained, occupied, read, unitDetails, units, waiting } from './piano'
import type { Hour } from './tables'

const mostHoursADay = 3
const total = { order: [], page: firstPage(14) }

/** The hours of one room and day, of which the user picks a free one. */
export class PianoRoomOccupyDetails extends Screen<'PianoRoomOccupyDetails'> {
  readonly usedDate = this.navParams.get('use_date')!
  readonly applyOrder = this.navParams.get('is_pro') === '是' ? '申请' : '预定'
  selected?: Hour
  units = this.shows(
    () => {
      const conditions = [eq('use_date', this.usedDate), eq('piano_no', this.navParams.get('piano_no'))]
      const more = { order: [asc('time_unit')], page: firstPage(14) }
      return read(this.api, reading(unitDetails, conditions, more))
    },
    { as: ({ data = [] }) => data.map((unit) => marked(unit, this.usedDate, new Date())) },
  )

  occupyPianoRoom(unit: Hour) {
    if (!unit.user_state || [booked, occupied, inUse, maintained].includes(textOf(unit.user_state))) return
    if (isPast(unit, this.usedDate, new Date())) this.api.presentToast('当前琴房已过期')
    else this.selected = unit
  }

  async toNewPianoRoomApply() {
    const userInfoObj = this.navParams.get('userInfoObj')
    const person = userInfoObj?.userNumber
    const ofBooker = [eq('use_date', this.usedDate), eq('apply_person', person)]
    // `inTurn` waits for a booking that is still being sent, because its hour counts too.
    const held = await inTurn(() => read(this.api, reading(`${units}_order_time`, ofBooker, total)))
    const ofApplicant = [eq('today', this.usedDate), eq('person_no', person), eq('proc_state', waiting)]
    const pending = await read(this.api, reading('srv_tch_piano_room_apply_time', ofApplicant, total))
    if (this.isOver || !held || !pending) return // a missing response doesn't mean 0 hours

    const hours = (Number(held.data?.[0]?.order_time) || 0) + (Number(pending.data?.[0]?.apply_time) || 0)
    if (hours >= mostHoursADay) this.api.presentToast('预定和申请总时长不能超过3小时！')
    else if (!this.selected?.id) this.api.presentToast('请选择空闲琴房')
    else if (isPast(this.selected, this.usedDate, new Date())) this.api.presentToast('当前琴房已过期')
    else await this.giveWayTo('PianoRoomApply', { pianoArg: this.selected, userInfoObj })
  }
}
