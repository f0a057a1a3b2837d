// The occupancy timeline: where periods stand on the time axis of a request, in percent of its width.
import { textOf } from '../../backend/records'

interface Period {
  use_start?: unknown
  use_end?: unknown
}

export interface Axis {
  show_startime: string
  show_endtime: string
  /** The same two in milliseconds. */
  start: number
  end: number
}

export interface Bar {
  left: number
  width: number
}

/** A request within one day gets that whole day, a longer one its own period. None for an unusable period. */
export function axisOf({ use_start, use_end }: Period): Axis | undefined {
  const [start, end] = [timeOf(use_start), timeOf(use_end)]
  if (!(start <= end)) return undefined
  const day = dayOf(start)
  const [show_startime, show_endtime] =
    day === dayOf(end) ? [`${day} 00:00`, `${day} 23:59`] : [handiostime(use_start), handiostime(use_end)]
  return { show_startime, show_endtime, start: timeOf(show_startime), end: timeOf(show_endtime) }
}

/** The bars of these periods, cut to the axis. A period outside it, or an unusable one, has none. */
export function showtime(axis: Axis, periods: Period[]): Bar[] {
  return periods.flatMap(({ use_start, use_end }) => {
    const from = Math.max(timeOf(use_start), axis.start)
    const to = Math.min(timeOf(use_end), axis.end)
    return from < to ? [{ left: share(axis, from - axis.start), width: share(axis, to - from) }] : []
  })
}

/** A sixth of the time from 00:00 to 23:59. */
const segment = 14_390_000

/** The distance between two marks of the ruler. */
export const ruleshow = (axis: Axis): number => share(axis, segment)

const share = ({ start, end }: Axis, time: number) => (time * 100) / (end - start)

/** iOS reads a date with a time only when it is written with slashes. */
const handiostime = (text: unknown) => textOf(text).replaceAll('-', '/')

/** NaN for what is no date. `Date` alone would find one in any text with a digit. */
function timeOf(text: unknown): number {
  const date = handiostime(text)
  return /^\d{4}\/\d\d?\/\d/.test(date) ? new Date(date).getTime() : NaN
}

function dayOf(time: number): string {
  const date = new Date(time)
  return `${date.getFullYear()}/${date.getMonth() + 1}/${date.getDate()}`
}
