// The occupancy timeline: where periods stand on the time axis of an application, in percent of its width.
import { textOf } from '../../backend/records'

interface Period {
  use_start?: unknown
  use_end?: unknown
}

export interface Axis {
  show_startime: string
  show_endtime: string
  /** `show_startime` and `show_endtime` in milliseconds. */
  start: number
  end: number
}

export interface Bar {
  left: number
  width: number
}

/**
 * Returns the time axis of an application: its period, or the whole first day if it doesn't end on a later one.
 * Undefined if the period is invalid.
 */
export function axisOf({ use_start, use_end }: Period): Axis | undefined {
  const [start, end] = [timeOf(use_start), timeOf(use_end)]
  if (Number.isNaN(start + end)) return undefined
  const day = dayOf(start)
  const isOneDay = end < start || day === dayOf(end)
  const [show_startime, show_endtime] = isOneDay
    ? [`${day} 00:00`, `${day} 23:59`]
    : [handiostime(use_start), handiostime(use_end)]
  return { show_startime, show_endtime, start: timeOf(show_startime), end: timeOf(show_endtime) }
}

/** Returns the bars of these periods, clipped to the axis. Periods outside it and invalid ones have no bar. */
export function showtime(axis: Axis, periods: Period[]): Bar[] {
  return periods.flatMap(({ use_start, use_end }) => {
    const from = Math.max(timeOf(use_start), axis.start)
    const to = Math.min(timeOf(use_end), axis.end)
    return from < to ? [{ left: share(axis, from - axis.start), width: share(axis, to - from) }] : []
  })
}

/** A sixth of the time from 00:00 to 23:59. */
const segment = 14_390_000

/** Returns the distance between two marks of the ruler, in percent. */
export const ruleshow = (axis: Axis): number => share(axis, segment)

const share = ({ start, end }: Axis, time: number) => (time * 100) / (end - start)

/** Replaces hyphens with slashes, because iOS can't parse a date with a time otherwise. */
const handiostime = (text: unknown) => textOf(text).replaceAll('-', '/')

/** Returns NaN if the text is no date. `Date` alone would accept any text with a digit. */
function timeOf(text: unknown): number {
  const date = handiostime(text)
  return /^\d{4}\/\d\d?\/\d/.test(date) ? new Date(date).getTime() : NaN
}

function dayOf(time: number): string {
  const date = new Date(time)
  return `${date.getFullYear()}/${date.getMonth() + 1}/${date.getDate()}`
}
