import { asc, eq, isAnswered, reading, textOf } from '../../backend/records'
import { oneAtATime } from '../../ui/buttons/oneAtATime'
import { PagedList } from '../../ui/lists/PagedList'
import { Screen } from '../../ui/screen/Screen'
import { windowOf } from './clock'
import { gridOf, type GridRoom, type RoomDay } from './grid'
import { firstPage, read, units, within } from './piano'

/** Which rooms still have a free hour on each of four days. */
export class PianoRoomOccupy extends Screen<'PianoRoomOccupy'> {
  /** For the filters by building and floor. `roomDays` is read after this, also if there is no response. */
  rooms = this.shows(
    () =>
      read(
        this.api,
        reading('srv_tch_piano_room_info_basic', [], { order: [asc('build_name')], page: firstPage(600) }),
      ),
    { onAnswer: () => void this.roomDays.refresh() },
  )
  /** The filters. Empty for all buildings or floors. */
  selectedBuild = ''
  selectedTier = ''
  /** The days that the shown rows were read for. */
  useDates: string[] = []
  roomDays = new PagedList<RoomDay>((pageNo, pages) => this.readDays(pageNo, pages))
  private guard = oneAtATime()

  get grid(): GridRoom[] {
    return gridOf(this.roomDays.rows, this.useDates)
  }

  distinct(column: 'build_name' | 'tier'): string[] {
    return [...new Set(this.rooms.value?.map((room) => textOf(room[column])))].filter(Boolean)
  }

  /** Reads the days again. Reads the rooms first if they are missing. */
  load(): Promise<unknown> {
    return this.rooms.isKnown ? this.roomDays.refresh() : this.rooms.refresh()
  }

  private async readDays(pageNo: number, pages: number) {
    const days = pageNo === 1 ? windowOf(new Date()) : this.useDates
    const chosen = [eq('build_name', this.selectedBuild), eq('tier', this.selectedTier)].filter(
      ({ value }) => value,
    )
    const query = reading(`${units}_detail_group`, [within('use_date', days), ...chosen], {
      order: [asc('piano_no')],
      page: { pageNo, rownumber: 600 * pages },
    })
    const answer = await read(this.api, query)
    if (isAnswered(answer)) this.useDates = days
    return answer
  }

  async detailshow0({ pianoNo, isPro }: GridRoom, use_date: string) {
    const params = {
      piano_no: pianoNo,
      use_date,
      is_pro: isPro,
      userInfoObj: this.navParams.get('userInfoObj'),
    }
    if (!Object.values(params).every(Boolean)) return
    await this.guard.run(() => this.giveWayTo('PianoRoomOccupyDetails', params))
  }
}
