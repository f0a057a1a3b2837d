// Which rows of an answer a list shows already. Screens hang members of their own on rows (ticks, child
// rows), so a row is compared by what the server sent for it, never by what it holds now.
import { reactive, toRaw } from 'vue'
import type { Row } from '../../backend/records'

const sent = new WeakMap<Row, string>()

/** The row's columns as they were at the first call, which a list makes before anybody else gets the row. */
export function asSent(row: Row): string {
  const raw = toRaw(row)
  if (!sent.has(raw)) sent.set(raw, JSON.stringify(raw))
  return sent.get(raw)!
}

/** `fresh`, with the shown object in place of each row that equals it in every column: that one isn't redrawn. */
export function reusing<Kept extends Row>(shown: Kept[], fresh: Kept[]): Kept[] {
  const unused = new Map(shown.map((row) => [asSent(row), row]))
  return fresh.map((row) => {
    const same = unused.get(asSent(row))
    unused.delete(asSent(row))
    return same ?? (reactive(row) as Kept)
  })
}

/** Whether `fresh` is `shown`, changed or not. */
export function isSameRecord(shown: Row, fresh: Row): boolean {
  return shown === fresh || (fresh.id != null && shown.id === fresh.id)
}

/**
 * Puts a page that was read again, and began at `start`, back among the shown rows. Rows that came or went have
 * moved the page's borders, so it is placed by its first and last known row. Gives nothing when there are none.
 */
export function withPage<Kept extends Row>(shown: Kept[], page: Kept[], start: number): Kept[] | undefined {
  const places = page.map((fresh) => placeOf(fresh, shown, start)).filter((place) => place >= 0)
  const [first, last] = [start ? places[0] : 0, places.at(-1)]
  if (first === undefined || last === undefined || first > last) return undefined
  const outside = (from: number, to?: number) =>
    shown.slice(from, to).filter((_, index) => !places.includes(from + index))
  return [...outside(0, first), ...page, ...outside(last + 1)]
}

/** The rows of some views share their `id`; the nearest is meant then. */
function placeOf(fresh: Row, shown: Row[], start: number): number {
  if (shown.includes(fresh)) return shown.indexOf(fresh)
  const isIt = (row: Row) => isSameRecord(row, fresh)
  const behind = shown.findIndex((row, index) => index >= start && isIt(row))
  return behind >= 0 ? behind : shown.findLastIndex(isIt)
}
