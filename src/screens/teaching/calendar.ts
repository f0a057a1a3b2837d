import type { Semester } from './tables'
import { NewDate } from '../../backend/times'
import { partsOf } from '../../ui/dates/dateText'

// Semesters, teaching weeks and days. All dates are local calendar dates: `new Date('2019-03-04')` would parse the text
// as UTC, and adding 24 hours gives the wrong day when daylight saving time begins or ends.

export type Direction = 'pre' | 'next'

/** Returns the semester that contains a moment. If several do, returns the last one. */
export function semesterAt(semesters: Semester[], moment: Date): Semester | undefined {
  return semesters.findLast((semester) => {
    const [begin, end] = [dateOf(semester?.begin_time), dateOf(semester?.end_time)]
    end.setHours(23, 59, 59)
    return begin <= moment && moment <= end
  })
}

/** Returns Monday and Sunday of a teaching week as "MM.dd", or empty texts if `week` is no number. */
export function weekRange(begin_time: unknown, week: unknown): [monday: string, sunday: string] {
  const begin = dateOf(begin_time)
  // If a semester begins on a Sunday, its first week begins on the next day.
  const monday = addDays(begin, 1 - begin.getDay() + 7 * (Number(week) - 1))
  if (Number.isNaN(monday.getTime())) return ['', '']
  const written = (day: Date) => NewDate(6, day).replace('-', '.')
  return [written(monday), written(addDays(monday, 6))]
}

/** Returns the date one week earlier or later, or undefined if no day of that week is in the semester. */
export function stepWeek(browsed: Date, direction: Direction, semester: Semester = {}): Date | undefined {
  const date = addDays(browsed, direction === 'pre' ? -7 : 7)
  const monday = mondayOf(date)
  const isInside = monday <= dateOf(semester.end_time) && addDays(monday, 6) >= dateOf(semester.begin_time)
  return isInside ? date : undefined
}

/** Returns the start of a day. If the text is no date, returns an invalid date: every comparison with it is false. */
function dateOf(text: unknown): Date {
  const [year = NaN, month = NaN, day = NaN] = partsOf(text) ?? []
  const date = new Date(year, month - 1, day)
  return date.getMonth() === month - 1 ? date : new Date(NaN)
}

function addDays(date: Date, days: number): Date {
  const later = new Date(date)
  later.setDate(later.getDate() + days)
  return later
}

/** Returns the beginning of a date's week. */
export function mondayOf(date: Date): Date {
  const monday = addDays(date, -((date.getDay() + 6) % 7))
  monday.setHours(0, 0, 0, 0)
  return monday
}
