import { reactive } from 'vue'
import { Fact } from '../../backend/Fact'
import type { Response, Row } from '../../backend/records'

/** Search as you type. Only the latest keyword's rows show, in whatever order the answers arrive. */
export class Search<Found extends Row = Row> {
  keyword = ''
  found: Fact<Found[]>

  /** `ask` rejects without an answer; the earlier rows then stay. */
  constructor(ask: (keyword: string) => Promise<Response<Found>>) {
    const search = reactive(this) as this
    this.found = Fact.of<Response<Found>>(() => ask(search.keyword).catch(() => undefined))
    return search
  }
}
