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
  /** The turn of a further page that is on its way. */
  private coming = 0

  /** Told of every answer whose rows were taken. */
  onAnswer?: (answer: Response) => void

  /**
   * `ask` reads one page, the first is 1, or so many pages at once; it gives nothing when there was no answer.
   * A list that `keepsRows` goes on showing what it had when the server can't be reached, as lists with a cache do.
   */
  constructor(
    private ask: (pageNo: number, pages: number) => Promise<Response | undefined>,
    private keepsRows = false,
  ) {
    return reactive(this) as this
  }

  /** Starts again from the first page. Rows stay until the new ones are there, unless others were asked for. */
  async refresh({ isOther = false } = {}): Promise<Response | undefined> {
    if (isOther) this.rows = []
    return this.restart(1, this.keepsRows)
  }

  /** Reads again all that is shown, so that who comes back to the list finds his place in it. */
  async reread(): Promise<Response | undefined> {
    return this.restart(Math.max(this.curPage, 1), true)
  }

  private async restart(pages: number, keepsRows: boolean): Promise<Response | undefined> {
    const turn = ++this.turn
    this.status = 'loading'
    const answer = await this.askFor(1, pages)
    if (turn !== this.turn) return undefined
    const found = answer?.data?.length ?? 0
    const hasMore = found < Math.min(this.rows.length, answer?.page?.total ?? Infinity)
    if (answer && pages > 1 && hasMore) return this.refresh() // the server gives only so many at once

    const keeps = !answer && keepsRows && this.rows.length > 0
    this.status = answer || keeps ? 'list' : 'catch'
    if (!keeps) this.take(answer, pages, [])
    return answer
  }

  /** Adds the next page. One that got no answer is asked for again the next time. */
  async more(): Promise<void> {
    if (this.isComplete || this.status !== 'list' || this.coming === this.turn) return
    const turn = (this.coming = ++this.turn)
    const page = this.curPage + 1
    const answer = await this.askFor(page)
    if (turn !== this.turn) return
    this.coming = 0
    if (answer) this.take(answer, page, this.rows)
  }

  /** Takes out a row that the server has no more. Those behind it moved up, so its page is read once more. */
  drop(row: Kept) {
    if (!this.rows.includes(row)) return
    this.rows = this.rows.filter((other) => other !== row)
    this.curPage--
    if (this.totalRow) this.totalRow--
  }

  /** A refusal brings no rows, but that doesn't mean that there are none. */
  protected async askFor(page: number, pages = 1): Promise<Response | undefined> {
    const answer = await this.ask(page, pages)
    return answer?.state === 'FAILURE' ? undefined : answer
  }

  private take(answer: Response | undefined, page: number, before: Kept[]) {
    const rows = (answer?.data ?? []) as Kept[]
    // A row that was added meanwhile has moved the others: the last of a page comes again with the next.
    const known = new Set(before.map(({ id }) => id))
    const fresh = rows.filter(({ id }) => id === undefined || !known.has(id))
    this.curPage = page
    this.rows = [...before, ...fresh]
    this.totalRow = answer?.page?.total ?? this.totalRow
    this.isComplete = !rows.length || this.rows.length >= (this.totalRow ?? Infinity)
    if (answer) this.onAnswer?.(answer)
  }
}
