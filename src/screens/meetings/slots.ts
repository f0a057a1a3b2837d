import type { Row } from '../../backend/records'

// The half hours for which a meeting room can be booked, and which of them a person can book together.

export interface Slot {
  start: string
  end: string
  /** Its column in an occupancy row: "930_1000". */
  column: string
}

/** The hours in which rooms can be booked; midday is left out. */
export const hours = [8, 9, 10, 11, 14, 15, 16, 17]

/** Two for each hour. 7 and 8 are neighbours by number, but the midday break lies between them. */
export const slots: Slot[] = hours.flatMap((hour) => {
  const [begin, half, end] = [`${hour}:00`, `${hour}:30`, `${hour + 1}:00`] as const
  return [slot(begin, half), slot(half, end)]
})

function slot(start: string, end: string): Slot {
  const column = [start, end].map((time) => time.replace(':', '')).join('_')
  return { start: start.padStart(5, '0'), end: end.padStart(5, '0'), column }
}

/** Which slots of a room are free on the day of its row. A missing column counts as taken. */
export function freeSlots(room: Row): boolean[] {
  return slots.map(({ column }) => String(room[column]) === '0')
}

/**
 * The first tap chooses one slot, the second extends it to a run, and each later one makes a new run from the
 * slot tapped before. `taps` are those accepted so far. A refused tap changes nothing at first, and once a run
 * is chosen it clears everything.
 */
export function tapSlot(
  free: boolean[],
  taps: number[],
  tapped: number,
): { taps: number[]; refusal?: string } {
  const hasRun = taps.length > 1
  const previous = taps.at(-1)
  if (!hasRun && (!free[tapped] || tapped === previous)) return { taps, refusal: '此时间段以占用' }
  const next = [...taps, tapped]
  if (isFree(free, next)) return { taps: next }
  return { taps: hasRun ? [] : taps, refusal: '这两个区间的有占用' }
}

/** Whether the run that the taps have chosen can be booked. */
export function isFree(free: boolean[], taps: number[]): boolean {
  const [first, last] = runOf(taps) ?? [0, -1]
  return free.slice(first, last + 1).every(Boolean)
}

/** The first and the last slot that the taps have chosen. */
export function runOf(taps: number[]): [first: number, last: number] | undefined {
  const ends = taps.slice(-2)
  return ends.length ? [Math.min(...ends), Math.max(...ends)] : undefined
}

export function timesOf(taps: number[]): { begin_time: string; end_time: string } | undefined {
  const run = runOf(taps)
  return run && { begin_time: slots[run[0]]!.start, end_time: slots[run[1]]!.end }
}
