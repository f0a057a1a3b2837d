import {
  allPages,
  eq,
  isAnswered,
  reading,
  textOf,
  type Condition,
  type Response,
} from '../../backend/records'
import { NewDate } from '../../backend/times'
import { isSameDay, stepDay } from '../../ui/dates/dateText'
import { Screen } from '../../ui/screen/Screen'
import type { Direction } from './calendar'
import type { Place, RoomOnDay } from './tables'

interface Choice {
  name: string
  label: string
  /** The column that the choice filters by, and the column that it shows. */
  key: 'campus_no' | 'building_no' | 'building_layer'
  text: 'campus_name' | 'building_name' | 'building_layer'
  value: string
  places: Place[]
}

/**
 * Shows which classrooms of a floor are free on a day. The choices depend on each other: after the user picks a campus,
 * its first building and the first floor are chosen. If a response has no rows, the later choices stay empty.
 */
export class ClassRoom extends Screen {
  dateStarts = NewDate(4)
  choices: Choice[] = [
    { name: 'campusVal', label: '校区', key: 'campus_no', text: 'campus_name', value: '', places: [] },
    { name: 'buildVal', label: '楼宇', key: 'building_no', text: 'building_name', value: '', places: [] },
    { name: 'floorVal', label: '楼层', key: 'building_layer', text: 'building_layer', value: '', places: [] },
  ]
  /** How many choices have a value. A retry continues from there, so that the user's choices stay. */
  private made = 0
  chain = this.shows((_, isWanted) => this.readChoices(isWanted), {
    onAnswer: (answer) => {
      if (this.made === this.choices.length) void this.classRoomList.refresh({ isOther: true })
      else if (isAnswered(answer)) this.classRoomList.set([])
    },
  })
  /** The rooms for the choices so far. The user can change the day before all choices have a value. */
  classRoomList = this.shows((_, isWanted) => this.readRooms(isWanted), { isOnDemand: true })

  /** After midnight, the screen changes to the new day, unless the user has chosen another one. */
  override ionViewDidLoad() {
    this.onNewDay((yesterday) => {
      if (!isSameDay(this.dateStarts, yesterday)) return
      this.dateStarts = NewDate(4)
      void this.classRoomList.refresh({ isOther: true })
    })
  }

  refreshLoader() {
    return this.readFrom(0)
  }

  /** Waits for the places of a choice, and reads them again if that failed. Until then, it has another building's floors. */
  async mayChoose(index: number): Promise<boolean> {
    return index < this.made || this.learn(this.chain)
  }

  choose(index: number, value: string) {
    this.take(index, value)
    return this.readFrom(index + 1)
  }

  setSelectData(direction: Direction) {
    this.dateStarts = stepDay(this.dateStarts, direction)
    return this.classRoomList.refresh({ isOther: true })
  }

  alertClassRoomInfo({ classroom_name, classroom_no }: RoomOnDay) {
    const message = `教室简称：${textOf(classroom_name)}\n教室名字：${textOf(classroom_no)}`
    return this.api.alertSingleTips({ title: '教室信息', message, btntext: '确定' })
  }

  detailshow(room: RoomOnDay) {
    return this.api.nativeOpenPage('ClassRoomDetails', { ...room })
  }

  private async readFrom(index: number) {
    this.made = index
    this.classRoomList.forget()
    await this.chain.refresh({ isOther: true })
    await this.classRoomList.settled()
  }

  private async readRooms(isWanted: () => boolean): Promise<Response<RoomOnDay> | undefined> {
    const conditions = [eq('date', this.dateStarts), ...this.choices.flatMap(filterOf)]
    return allPages(async (pageNo) => {
      const page = { pageNo, rownumber: 20 }
      if (isWanted()) return this.api.select(reading('srv_tch_classroom_take_up_info', conditions, { page }))
    })
  }

  private async readChoices(isWanted: () => boolean): Promise<Response<Place> | undefined> {
    for (; this.made < this.choices.length; this.made++) {
      const { key, text } = this.choices[this.made]!
      const group = [...new Set([key, text])].map((colName) => ({ colName, type: 'by' as const }))
      const within = this.choices.slice(0, this.made).slice(-1).flatMap(filterOf)
      const answer = await this.api.select(reading('srv_tch_space_info', within, { group }))
      const places = answer?.data
      if (!isWanted() || !places?.[0]) return answer
      this.choices[this.made]!.places = places
      this.take(this.made, textOf(places[0][key]))
    }
    return { data: [] }
  }

  private take(index: number, value: string) {
    this.choices[index]!.value = value
    // Only a new campus clears the choices below it. After a new building, the old floors stay until its own are read.
    if (index === 0)
      for (const below of this.choices.slice(1)) Object.assign(below, { value: '', places: [] })
  }
}

/** Returns the condition for a choice. "0" and the empty text mean no condition. */
const filterOf = ({ key, value }: Choice): Condition<Choice['key']>[] =>
  value && value !== '0' ? [eq(key, value)] : []
