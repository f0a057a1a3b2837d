import type { Api } from '../../backend/api'
import type { Query } from '../../backend/records'
import { PagedList } from '../../ui/lists/PagedList'
import { read } from './piano'

/** A list whose request can be exchanged. After a failed exchange it goes on with that of the rows it kept. */
export class PianoList {
  readonly paged: PagedList
  private wanted?: () => Query
  private shown?: () => Query

  constructor(api: Api, rownumber: number, onRows?: (list: PagedList) => void) {
    let latest: (() => Query) | undefined
    this.paged = new PagedList(async (pageNo) => {
      latest = pageNo === 1 ? this.wanted : this.shown
      return latest && read(api, { ...latest(), page: { pageNo, rownumber } })
    }, true)
    this.paged.onAnswer = () => {
      this.shown = latest
      onRows?.(this.paged)
    }
  }

  /** `query` is called for each page, since the days that it asks for move with the clock. */
  show(query: () => Query) {
    this.wanted = query
    return this.paged.refresh()
  }
}
