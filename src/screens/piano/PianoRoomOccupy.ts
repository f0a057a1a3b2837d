import { asc, eq, reading, textOf } from '../../backend/records'
import type { RowOf } from '../../backend/tables'
import { Screen } from '../../ui/screen/Screen'
import { windowOf } from './clock'
import { gridOf, type GridRoom, type RoomDay } from './grid'
import { any, firstPage, loading, readRows, units, within } from './piano'
import { PianoList } from './PianoList'

type Room = RowOf<'srv_tch_piano_room_info_basic'>

/** Which rooms still have a free hour on each of four days. */
export class PianoRoomOccupy extends Screen {
  buildList: string[] = []
  tierList: string[] = []
  selectedBuild = any
  selectedTier = any
  useDates: string[] = []
  roomDays = new PianoList<RoomDay>(this.api, 600)
  private isLeaving = false

  /** Follows the headings, which move on with the clock even when a read fails. */
  get grid(): GridRoom[] {
    return gridOf(this.roomDays.paged.rows, this.useDates)
  }

  override ionViewDidLoad() {
    void this.load()
  }

  /** The choices of building and floor are read again only while they are missing. */
  async load() {
    if (!this.buildList.length) await this.readChoices()
    await this.loadOccupyListData()
  }

  private async readChoices() {
    const query = reading('srv_tch_piano_room_info_basic', [], {
      order: [asc('build_name')],
      page: firstPage(600),
    })
    const rooms = await this.app.stage.whileLoading(readRows(this.api, query), loading)
    this.buildList = distinct(rooms, 'build_name')
    this.tierList = distinct(rooms, 'tier')
  }

  loadOccupyListData() {
    const chosen = [eq('build_name', this.selectedBuild), eq('tier', this.selectedTier)].filter(
      ({ value }) => value !== any,
    )
    return this.roomDays.show(() => {
      this.useDates = windowOf(new Date())
      return reading(`${units}_detail_group`, [within('use_date', this.useDates), ...chosen], {
        order: [asc('piano_no')],
      })
    })
  }

  async detailshow0({ pianoNo, isPro }: GridRoom, use_date: string) {
    const params = {
      piano_no: pianoNo,
      use_date,
      is_pro: isPro,
      userInfoObj: this.navParams.get('userInfoObj'),
    }
    if (this.isLeaving || !Object.values(params).every(Boolean)) return
    this.isLeaving = true
    await this.giveWayTo('PianoRoomOccupyDetails', params)
  }
}

function distinct(rows: Room[], column: 'build_name' | 'tier'): string[] {
  return [...new Set(rows.map((row) => textOf(row[column])))].filter(Boolean)
}
