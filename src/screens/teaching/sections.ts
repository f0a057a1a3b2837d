import { textOf } from '../../backend/records'

import type { RoomOnDay } from './tables'

// The twelve sections ("节") of a classroom's day, and their format in an occupancy row and in a booking.

export const sections = Array.from({ length: 12 }, (_, index) => index + 1)

/** A missing or empty column counts as taken. */
export const isFree = (room: RoomOnDay, section: number) => room[`j${section}`] === '未占用'

/** Returns whether the afternoon or the evening begins with this section. */
export const isAfterBreak = (section: number) => section === 5 || section === 9

/** Returns the chosen sections as a text, and as a bit mask in which section 1 is the lowest bit. */
export function bookingOf(chosen: number[]): { jiecistr: string; jiecinum: number } {
  return {
    jiecistr: [...chosen].sort((one, other) => one - other).join(','),
    jiecinum: chosen.reduce((mask, section) => mask | (1 << (section - 1)), 0),
  }
}

/** Shortens a name for the first column: "综合楼_302" becomes "302". A Chinese character is as wide as two letters. */
export function getClassNoStr(classroom_name: unknown): string {
  const whole = textOf(classroom_name)
  const name = whole.slice(whole.indexOf('_') + 1)
  const width = name.length + name.split('').filter((unit) => unit.charCodeAt(0) > 255).length
  return width > 8 ? `${name.slice(0, 4)}.` : name
}
