import { markRaw } from 'vue'
import type { Response, Row } from '../../backend/records'
import type { CacheKey, Stored } from '../../backend/stored'
import { PagedList } from './PagedList'
import { reusing } from './sameRows'

interface Cache {
  stored: Pick<Stored, 'rows' | 'set'>
  key: CacheKey
  /** An empty answer clears the list. By default it keeps the cached rows. */
  canEmpty?: boolean
}

/** A list that caches its first page on the phone, so that the next start shows it at once. */
export class KeptList<Kept extends Row = Row> extends PagedList<Kept> {
  private cache: Cache

  constructor(ask: (pageNo: number, pages: number) => Promise<Response<Kept> | undefined>, cache: Cache) {
    super(ask)
    this.cache = markRaw(cache)
  }

  /** Shows the cached rows until the server answers. */
  async showKept(): Promise<void> {
    const rows = await this.cache.stored.rows<Kept>(this.cache.key)
    if (!this.curPage && rows.length) this.rows = reusing([], rows)
  }

  protected override async askFor(page: number, pages = 1): Promise<Response | undefined> {
    const answer = await super.askFor(page, pages)
    if (page > 1 || !answer) return answer
    const first = answer.data?.slice(0, pages > 1 ? this.pageSize : undefined)
    if (first?.length) void this.cache.stored.set(this.cache.key, JSON.stringify(first))
    else if (this.rows.length && !(answer.data && this.cache.canEmpty)) return { ...answer, data: this.rows }
    return answer
  }
}
