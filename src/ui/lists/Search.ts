import { reactive } from 'vue'
import { Fact } from '../../backend/Fact'
import type { Response, Row } from '../../backend/records'

/** Search as you type. The answer to an earlier keyword never replaces the answer to a later one. */
export class Search<Found extends Row = Row> {
  keyword = ''
  found: Fact<Found[]>

  /** If a search gets no response, the earlier rows stay. The keyword comes without the blank that keyboards add to a word. */
  constructor(ask: (keyword: string) => Promise<Response<Found> | undefined>) {
    const search = reactive(this) as this
    this.found = Fact.of<Response<Found>>(() => ask(search.keyword.trim()))
    return search
  }
}
