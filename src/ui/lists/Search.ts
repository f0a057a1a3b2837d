import { reactive } from 'vue'
import type { Row } from '../../backend/records'
import type { ListStatus } from './PagedList'

/** Search as you type. Only the latest keyword's rows show, in whatever order the answers arrive. */
export class Search {
  keyword = ''
  suggestions: Row[] = []
  status: ListStatus = 'loading'
  private turn = 0

  /** `getResults` rejects without an answer; the earlier rows then stay. */
  constructor(private getResults: (keyword: string) => Promise<Row[]>) {
    return reactive(this) as this
  }

  async getItems(): Promise<void> {
    const turn = ++this.turn
    const found = await this.getResults(this.keyword).catch(() => undefined)
    if (turn !== this.turn) return
    if (found) this.suggestions = found.filter(Boolean)
    this.status = found ? 'list' : 'catch'
  }
}
