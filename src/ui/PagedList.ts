import { reactive } from 'vue'
import type { Response, Row } from '../backend/records'

export type ListStatus = 'loading' | 'list' | 'catch'

/** Rows that arrive page by page. The latest question wins, and no page is skipped. */
export class PagedList<Kept extends Row = Row> {
  rows: Kept[] = []
  /** How many rows the server has, once it said so. */
  totalRow?: number
  status: ListStatus = 'loading'
  isComplete = false
  protected curPage = 0
  private turn = 0

  /**
   * `ask` reads one page, the first is 1; it gives nothing when there was no answer. A list that `keepsRows`
   * goes on showing what it had when the server can't be reached, as lists with a cache do.
   */
  constructor(
    private ask: (pageNo: number) => Promise<Response | undefined>,
    private keepsRows = false,
  ) {
    return reactive(this) as this
  }

  /** Starts again from the first page. Rows stay until the new ones are there, unless others were asked for. */
  async refresh({ isOther = false } = {}): Promise<Response | undefined> {
    const turn = ++this.turn
    if (isOther) this.rows = []
    this.status = 'loading'
    const answer = await this.askFor(1)
    if (turn !== this.turn) return undefined

    const keeps = !answer && this.keepsRows && this.rows.length > 0
    this.status = answer || keeps ? 'list' : 'catch'
    if (!keeps) this.take(answer, 1)
    return answer
  }

  /** Adds the next page. One that got no answer is asked for again the next time. */
  async more(): Promise<void> {
    if (this.isComplete || this.status !== 'list') return
    const turn = ++this.turn
    const answer = await this.askFor(this.curPage + 1)
    if (turn === this.turn && answer) this.take(answer, this.curPage + 1)
  }

  /** A refusal brings no rows, but that doesn't mean that there are none. */
  protected async askFor(page: number): Promise<Response | undefined> {
    const answer = await this.ask(page)
    return answer?.state === 'FAILURE' ? undefined : answer
  }

  private take(answer: Response | undefined, page: number) {
    const rows = (answer?.data ?? []) as Kept[]
    this.curPage = page
    this.rows = page === 1 ? rows : [...this.rows, ...rows]
    this.totalRow = answer?.page?.total ?? this.totalRow
    this.isComplete = !rows.length || this.rows.length >= (this.totalRow ?? Infinity)
  }
}
