import type { Api } from '../../backend/api'
import type { Query, Row } from '../../backend/records'
import { PagedList } from '../../ui/lists/PagedList'
import { read } from './piano'

/** A list whose request can be exchanged. After a failed exchange it goes on with that of the rows it kept. */
export class PianoList<Kept extends Row> {
  readonly paged: PagedList<Kept>
  private wanted?: () => Query<Kept>
  private shown?: () => Query<Kept>

  constructor(api: Api, rownumber: number, onRows?: (list: PagedList<Kept>) => void) {
    let latest: (() => Query<Kept>) | undefined
    this.paged = new PagedList(async (pageNo, pages) => {
      latest = pageNo === 1 ? this.wanted : this.shown
      return latest && read(api, { ...latest(), page: { pageNo, rownumber: pages * rownumber } })
    }, true)
    this.paged.onAnswer = () => {
      this.shown = latest
      onRows?.(this.paged)
    }
  }

  /** `query` is called for each page, since the days that it asks for move with the clock. */
  show(query: () => Query<Kept>) {
    this.wanted = query
    return this.paged.refresh()
  }
}
