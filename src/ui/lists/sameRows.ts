// Finds the rows of an answer that a list already shows. Screens add properties of their own to rows (ticks, child
// rows), so rows are compared by what the server sent, never by what they hold now.
import { reactive, toRaw } from 'vue'
import type { Row } from '../../backend/records'

const sent = new WeakMap<Row, string>()

/** Returns the columns as they were at the first call, which the list makes before other code can change the row. */
export function asSent(row: Row): string {
  const raw = toRaw(row)
  if (!sent.has(raw)) sent.set(raw, JSON.stringify(raw))
  return sent.get(raw)!
}

/** Returns `fresh`, but each row that has not changed is replaced by the shown object, so that it isn't drawn again. */
export function reusing<Kept extends Row>(shown: Kept[], fresh: Kept[]): Kept[] {
  const unused = new Map(shown.map((row) => [asSent(row), row]))
  return fresh.map((row) => {
    const same = unused.get(asSent(row))
    unused.delete(asSent(row))
    return same ?? (reactive(row) as Kept)
  })
}

/** Returns whether both are the same record, changed or not. */
export function isSameRecord(shown: Row, fresh: Row): boolean {
  return shown === fresh || (fresh.id != null && shown.id === fresh.id)
}

/**
 * Puts a page that was read again back among the shown rows; `start` is the index where it began. Added or deleted rows
 * may have moved the page, so its first and last known rows give its new place. Returns undefined if no row is known.
 */
export function withPage<Kept extends Row>(shown: Kept[], page: Kept[], start: number): Kept[] | undefined {
  const places = page.map((fresh) => placeOf(fresh, shown, start)).filter((place) => place >= 0)
  const [first, last] = [start ? places[0] : 0, places.at(-1)]
  if (first === undefined || last === undefined || first > last) return undefined
  const outside = (from: number, to?: number) =>
    shown.slice(from, to).filter((_, index) => !places.includes(from + index))
  return [...outside(0, first), ...page, ...outside(last + 1)]
}

/** Returns the row's index, or -1. Some views have several rows with the same `id`: then the nearest one counts. */
function placeOf(fresh: Row, shown: Row[], start: number): number {
  if (shown.includes(fresh)) return shown.indexOf(fresh)
  const isIt = (row: Row) => isSameRecord(row, fresh)
  const behind = shown.findIndex((row, index) => index >= start && isIt(row))
  return behind >= 0 ? behind : shown.findLastIndex(isIt)
}
