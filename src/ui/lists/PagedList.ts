import { reactive } from 'vue'
import type { ListStatus } from '../../backend/Fact'
import type { Response, Row } from '../../backend/records'
import { isSameRecord, reusing, withPage } from './sameRows'

export type { ListStatus }

/** A longer list is not read again as a whole: 1,000 rows are 285 KB. */
const mostPagesAtOnce = 5

/** A paged list. Outdated answers are dropped, and no page is skipped. */
export class PagedList<Kept extends Row = Row> {
  rows: Kept[] = []
  /** How many rows the server has; undefined until it has said so. */
  totalRow?: number
  status: ListStatus = 'loading'
  isComplete = false
  /** The last read from the start failed, so the rows may be out of date. */
  isStale = false
  /** The last request for another page got no response. */
  isStalled = false
  /** How often rows have moved because the list was read again. */
  moves = 0
  protected curPage = 0
  /** Only `ask` knows how many rows it asks for, so this is the length of the first page. */
  protected pageSize = 1
  /**
   * How many shown rows were deleted on the server since the last page was read. Later rows have moved up, so `more`
   * reads that page again.
   */
  private movedUp = 0
  private tapped?: Row
  private turn = 0
  /** The turn number of the pending request for a further page. */
  private coming = 0

  /** Called with every accepted answer and the list's objects for its rows. */
  onAnswer?: (answer: Response, rows: Kept[]) => void

  /** `ask` reads one page (counted from 1) or several at once, and resolves to undefined without an answer. */
  constructor(private ask: (pageNo: number, pages: number) => Promise<Response<Kept> | undefined>) {
    return reactive(this) as this
  }

  /** Reloads from the first page. The old rows stay until an answer arrives, unless `isOther` (a new filter or tab). */
  async refresh({ isOther = false } = {}): Promise<Response | undefined> {
    if (isOther) {
      this.rows = []
      this.curPage = 0
    }
    return this.restart(1)
  }

  /**
   * Reloads the shown pages, so that a returning user keeps the scroll position. A long list reloads only the
   * page of the tapped row, or the first.
   */
  async reread(tappedRow = this.tapped): Promise<Response | undefined> {
    this.tapped = tappedRow // for a retry
    if (this.curPage > mostPagesAtOnce) return this.rereadPageOf(tappedRow)
    return this.restart(Math.max(this.curPage, 1))
  }

  /** Remembers the tapped row for `reread`. `PagedRows` calls this on each tap. */
  noteTap(row: Row) {
    this.tapped = row
  }

  /** Appends the next page. A page that got no answer is retried on the next call. */
  async more(): Promise<void> {
    if (this.isComplete || this.status !== 'list' || this.coming === this.turn) return
    // So far only cached rows are shown: the first page replaces them.
    if (!this.curPage) return void (await this.restart(1))

    const turn = (this.coming = ++this.turn)
    const { movedUp } = this
    const page = Math.max(this.curPage + 1 - Math.ceil(movedUp / this.pageSize), 1)
    const answer = await this.askFor(page)
    if (turn !== this.turn) return
    this.coming = 0
    this.isStalled = !answer
    if (!answer) return
    this.noteLosses(answer)
    // Rows were deleted meanwhile, so this page may begin behind a row that was never read.
    if (this.movedUp > movedUp) return this.more()
    this.append(answer, page)
  }

  /** Removes a row that the server has deleted. Later rows have moved up, so `more` reads the last page again. */
  drop(row: Kept) {
    if (!this.rows.includes(row)) return
    this.rows = this.rows.filter((other) => other !== reactive(row))
    this.movedUp++
    if (this.totalRow) this.totalRow--
  }

  /** A refusal is treated as no answer, not as an empty list. */
  protected async askFor(page: number, pages = 1): Promise<Response | undefined> {
    const answer = await this.ask(page, pages)
    return answer?.state === 'FAILURE' ? undefined : answer
  }

  private async restart(pages: number): Promise<Response | undefined> {
    const turn = this.begin()
    const answer = await this.askFor(1, pages)
    if (turn !== this.turn) return undefined
    if (!answer) return void this.fail()

    const found = rowsOf(answer).length
    const hasMore = found < Math.min(this.rows.length, answer.page?.total ?? Infinity)
    if (pages > 1 && hasMore) return this.refresh() // the server has limited the page size

    if (pages === 1) this.pageSize = found || 1
    this.show(this.renewed(answer))
    this.totalRow = answer.page?.total ?? this.totalRow
    this.reach(pages, found > 0)
    this.succeed(answer, this.rows)
    return answer
  }

  /** A smaller total means that rows were deleted without a call of `drop`. */
  private noteLosses({ page }: Response) {
    const lost = (this.totalRow ?? 0) - (page?.total ?? Infinity)
    if (lost <= 0) return
    this.movedUp += lost
    this.totalRow = page?.total
  }

  private append(answer: Response, page: number) {
    const shown = new Set(this.rows)
    const held = reusing([...shown], rowsOf<Kept>(answer))
    const added = held.filter((row) => !shown.has(row))
    // If rows were added or deleted meanwhile, a page repeats the last shown rows. A repeated row that has changed
    // replaces the shown one, unless rows share their ids.
    const repeats = page <= this.curPage || (answer.page?.total ?? 0) > (this.totalRow ?? Infinity)
    const changed = repeats && new Set(this.rows.map(({ id }) => id)).size === this.rows.length ? added : []
    const latest = (row: Kept) => changed.find((fresh) => isSameRecord(row, fresh)) ?? row
    this.rows = [...new Set([...this.rows.map(latest), ...held])]
    this.totalRow = answer.page?.total ?? this.totalRow
    // A service without paging sends no total, and the same rows for every page.
    const isEndless = !added.length && this.totalRow === undefined && page > this.curPage
    this.reach(page, held.length > 0 && !isEndless)
    this.onAnswer?.(answer, held)
  }

  private async rereadPageOf(tapped?: Row): Promise<Response | undefined> {
    const turn = this.begin()
    const pagesBefore = Math.floor(Math.max(this.rows.indexOf(tapped as Kept), 0) / this.pageSize)
    const answer = await this.askFor(pagesBefore + 1)
    if (turn !== this.turn) return undefined
    if (!answer) return void this.fail()

    const held = this.renewed(answer)
    const shown = [...this.rows]
    const merged = held.length ? withPage(shown, held, pagesBefore * this.pageSize) : shown
    const total = answer.page?.total ?? this.totalRow
    const gained = (total ?? 0) - (this.totalRow ?? total ?? 0)
    // Too much has changed to find the place again.
    if (!merged || (!held.length && gained < -1)) return this.refresh()

    // If the tapped row is no longer on its page, it is gone, unless new rows have pushed it to the next page.
    const hasLeft = tapped && gained <= 0 && !held.some((row) => isSameRecord(tapped, row))
    this.show(hasLeft ? merged.filter((row) => row !== tapped) : merged)
    const grown = this.rows.length - shown.length
    this.movedUp += Math.max(0, -gained, -grown)
    this.totalRow = total
    this.succeed(answer, held)
    // The server has rows that the list lacks. New and changed rows stand at the top, so the first page is reloaded
    // too.
    return pagesBefore && gained > grown ? this.rereadPageOf() : answer
  }

  /** Returns the answer's rows. An unchanged row keeps its object, but its columns get the server's values again. */
  private renewed(answer: Response): Kept[] {
    const fresh = rowsOf<Kept>(answer)
    return reusing(this.rows, fresh).map((row, index) => Object.assign(row, fresh[index]))
  }

  private show(rows: Kept[]) {
    if (this.rows.some(({ id }, index) => rows[index] && rows[index].id !== id)) this.moves++
    this.rows = rows
  }

  private begin(): number {
    this.status = 'loading'
    this.isStale = this.isStalled = false
    return ++this.turn
  }

  private reach(page: number, hasRows: boolean) {
    this.curPage = page
    this.movedUp = 0
    this.isComplete = !hasRows || page * this.pageSize >= (this.totalRow ?? Infinity)
  }

  private succeed(answer: Response, rows: Kept[]) {
    this.status = 'list'
    this.onAnswer?.(answer, rows)
  }

  private fail() {
    this.isStale = this.rows.length > 0
    this.status = this.isStale ? 'list' : 'catch'
    if (!this.isStale) this.reach(0, false)
  }
}

function rowsOf<Kept extends Row>(answer: Response): Kept[] {
  return (answer.data ?? []) as Kept[]
}
