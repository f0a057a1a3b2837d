// A month of attendance: its first and last day, its grid, and the two lines of a day.
import { textOf } from '../../backend/records'
import { daysIn, partsOf } from '../../ui/dates/dateText'
import type { Report } from './tables'

export interface Month {
  year: number
  /** From 1. */
  month: number
}

export const monthOf = (date: Date): Month => ({ year: date.getFullYear(), month: date.getMonth() + 1 })

export const monthAfter = ({ year, month }: Month, months: number) =>
  monthOf(new Date(year, month - 1 + months))

export const isBefore = (one: Month, other: Month) =>
  one.year * 12 + one.month < other.year * 12 + other.month

/** Returns the first and the last day. The attendance service expects them without leading zeros. */
export function boundsOf({ year, month }: Month): string[] {
  return [1, daysIn(year, month)].map((day) => `${year}-${month}-${day}`)
}

const week = [1, 2, 3, 4, 5, 6, 7]

/** Returns the heads of the columns. The grid begins with the 1st, whatever its weekday. */
export function weekdaysOf(month: Month): string[] {
  return week.map((day) => `周${'日一二三四五六'[weekdayOf(month, day)]}`)
}

export interface ReportedDay {
  day: number
  isWeekend: boolean
  report: Report
}

/** Returns rows of seven days. A day without a report has an empty cell. A row without any report is left out. */
export function createWeekNumber(shown: Month, reports: Report[]): (ReportedDay | undefined)[][] {
  const days = new Map<number, ReportedDay>()
  for (const report of reports) {
    const [year, month, day = 0] = partsOf(report?.attendance_date) ?? []
    if (year !== shown.year || month !== shown.month) continue
    days.set(day, { day, isWeekend: weekdayOf(shown, day) % 6 === 0, report })
  }
  return [0, 7, 14, 21, 28]
    .map((before) => week.map((day) => days.get(before + day)))
    .filter((line) => line.some(Boolean))
}

export interface StateLine {
  text: string
  look?: 'normalState' | 'unnormalState'
}

/** Returns the lines for arrival and departure. A line is left out if the report doesn't have its flag. */
export function linesOf({ is_late_1st, is_leave_early_1st, is_absenteeism }: Report): StateLine[] {
  const absence = textOf(is_absenteeism)
  return Object.entries({ 迟到: is_late_1st, 早退: is_leave_early_1st })
    .filter(([, flag]) => flag != null)
    .map(([fault, flag]) => lineOf(absence, textOf(flag), fault))
}

function lineOf(absence: string, flag: string, fault: string): StateLine {
  if (absence === '1') return { text: '缺勤', look: 'unnormalState' }
  if (flag === '1') return { text: fault, look: 'unnormalState' }
  if (flag !== '0') return { text: '' }
  return absence === '0' ? { text: '正常', look: 'normalState' } : { text: '正常' }
}

function weekdayOf({ year, month }: Month, day: number): number {
  return new Date(year, month - 1, day).getDay()
}
