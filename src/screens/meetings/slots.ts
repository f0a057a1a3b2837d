import type { Row } from '../../backend/records'

// The half-hour slots of a meeting room, and the rules for choosing a range of them.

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

/** Returns for each slot whether the room is free. A missing column counts as taken. */
export function freeSlots(room: Row): boolean[] {
  return slots.map(({ column }) => String(room[column]) === '0')
}

/**
 * Handles a tap on a slot. The first tap chooses one slot, and the second extends it to a range. Each later tap chooses
 * the range from the previously tapped slot to this one. `taps` are the accepted taps so far. A refused tap clears a
 * chosen range, but keeps a single slot.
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

/** Returns whether all slots of the chosen range are free. */
export function isFree(free: boolean[], taps: number[]): boolean {
  const [first, last] = runOf(taps) ?? [0, -1]
  return free.slice(first, last + 1).every(Boolean)
}

/** Returns the first and the last slot of the chosen range. */
export function runOf(taps: number[]): [first: number, last: number] | undefined {
  const ends = taps.slice(-2)
  return ends.length ? [Math.min(...ends), Math.max(...ends)] : undefined
}

export function timesOf(taps: number[]): { begin_time: string; end_time: string } | undefined {
  const run = runOf(taps)
  return run && { begin_time: slots[run[0]]!.start, end_time: slots[run[1]]!.end }
}
