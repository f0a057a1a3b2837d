import { eq, reading, textOf, type Condition, type ConditionOf } from '../../backend/records'
import type { ColumnOf } from '../../backend/tables'
import { statusAfter, type ListStatus } from '../../ui/lists/PagedList'
import { Screen } from '../../ui/screen/Screen'
import { Format, stepDay, type Direction } from './calendar'
import type { Place, RoomOnDay } from './tables'

type Rooms = 'srv_tch_space_info'

/**
 * Which classrooms of a floor are free on a day. The choices form a chain: a campus brings its buildings, the
 * first building its floors, the first floor its rooms. An answer without rows ends the chain.
 */
export class ClassRoom extends Screen {
  dateStarts = Format(new Date(), 'yyyy-MM-dd')
  campusVal = ''
  buildVal = ''
  floorVal = ''
  campusList: Place[] = []
  tchBuildList: Place[] = []
  buildFloorList: Place[] = []
  classRoomList: RoomOnDay[] = []
  /** "loading" only until the first answer of any kind, and after a failure. */
  status: ListStatus = 'loading'
  /** Repeats the last step of the chain, so that a retry keeps the user's choices. */
  retry = (): Promise<void> => this.refreshLoader()

  override ionViewDidLoad() {
    void this.refreshLoader()
  }

  async refreshLoader() {
    this.beginStep(() => this.refreshLoader())
    const campuses = await this.readChoices([], 'campus_no', 'campus_name')
    if (!campuses[0]) return
    this.campusList = campuses
    await this.changeCampus(textOf(campuses[0].campus_no))
  }

  async changeCampus(campus_no: string) {
    this.campusVal = campus_no
    this.buildVal = this.floorVal = ''
    this.tchBuildList = []
    this.buildFloorList = []
    this.beginStep(() => this.changeCampus(campus_no))
    const buildings = await this.readChoices(filters({ campus_no }), 'building_no', 'building_name')
    if (!buildings[0]) return
    this.tchBuildList = buildings
    await this.changeBuilding(textOf(buildings[0].building_no))
  }

  async changeBuilding(building_no: string) {
    this.buildVal = building_no
    this.beginStep(() => this.changeBuilding(building_no))
    const floors = await this.readChoices(filters({ building_no }), 'building_layer')
    if (!floors[0]) return
    this.buildFloorList = floors
    await this.changeFloor(textOf(floors[0].building_layer))
  }

  changeFloor(building_layer: string) {
    this.floorVal = building_layer
    return this.loadClassroomListData()
  }

  setSelectData(direction: Direction) {
    this.dateStarts = stepDay(this.dateStarts, direction)
    return this.loadClassroomListData()
  }

  alertClassRoomInfo({ classroom_name, classroom_no }: RoomOnDay) {
    const message = `教室简称：${textOf(classroom_name)}\n教室名字：${textOf(classroom_no)}`
    return this.api.alertSingleTips({ title: '教室信息', message, btntext: '确定' })
  }

  detailshow(room: RoomOnDay) {
    return this.api.nativeOpenPage('ClassRoomDetails', { ...room })
  }

  jumpfn() {
    return this.api.nativeOpenPage('classroomTakeList')
  }

  private async loadClassroomListData() {
    const isWanted = this.beginStep(() => this.loadClassroomListData())
    const place = filters({
      campus_no: this.campusVal,
      building_no: this.buildVal,
      building_layer: this.floorVal,
    })
    const answer = await this.api.post(
      reading('srv_tch_classroom_take_up_info', [eq('date', this.dateStarts), ...place], {
        page: { pageNo: 1, rownumber: 20 },
      }),
    )
    if (!isWanted()) return
    this.status = statusAfter(answer)
    this.classRoomList = answer?.data?.filter(Boolean) ?? []
  }

  /** Empties the grid, and drops an occupancy answer that is still on its way. */
  private beginStep(step: () => Promise<void>): () => boolean {
    this.retry = step
    if (this.status === 'catch') this.status = 'loading'
    this.classRoomList = []
    return this.asking('occupancy')
  }

  /** The distinct values of these columns; none when a newer choice has overtaken the read. */
  private async readChoices(
    condition: ConditionOf<Rooms>[],
    ...columns: ColumnOf<Rooms>[]
  ): Promise<Place[]> {
    const isWanted = this.asking('choices')
    const group = columns.map((colName) => ({ colName, type: 'by' as const }))
    const answer = await this.api.post(reading('srv_tch_space_info', condition, { group }))
    if (!isWanted()) return []
    this.status = statusAfter(answer)
    return answer?.data?.filter(Boolean) ?? []
  }
}

/** "0" and the empty text both leave their column open. */
function filters<Name extends string>(choices: Record<Name, string>): Condition<Name>[] {
  const columns = Object.keys(choices) as Name[]
  return columns.map((name) => eq(name, choices[name])).filter(({ value }) => value && value !== '0')
}
