import { twoDigits } from '../../backend/times'

/** The parts of a date as the user reads them: year, month, day, hour, minute. */
export type DateParts = [year: number, month: number, day: number, hour: number, minute: number]

/** Turns "20190510093000" and "2019-05-10T09:30:00.000Z" into "2019-05-10 09:30:00". Any other text stays as it is. */
export function plainTime(text: string): string {
  return text.replace(/^(\d{4})-?(\d\d)-?(\d\d)T?(\d\d):?(\d\d):?(\d\d)(\.\d+)?Z?$/, '$1-$2-$3 $4:$5:$6')
}

/** Reads the digits as they are written, so that no time zone can shift them. */
export function partsOf(text: unknown): DateParts | undefined {
  const digits = plainTime(String(text ?? '')).match(
    /^(\d{4})\D(\d{1,2})\D(\d{1,2})(?:\D+(\d{1,2}):(\d{1,2}))?/,
  )
  if (!digits) return undefined
  const [year, month, day, hour = 0, minute = 0] = digits.slice(1).map((part) => Number(part ?? 0))
  return [year!, month!, day!, hour, minute]
}

/** "2019/05/10 09:30" */
export function shownDate(text: unknown, withTime: boolean): string {
  const parts = partsOf(text)
  if (!parts) return ''
  const [year, ...rest] = parts
  const [month, day, hour, minute] = rest.map(twoDigits)
  return `${year}/${month}/${day}` + (withTime ? ` ${hour}:${minute}` : '')
}

/** Returns "2019-05-10 09:30:00", or only the date. 31 February becomes the last day of February. */
export function dateText([year, month, day, hour, minute]: DateParts, withTime: boolean): string {
  const date = `${year}-${twoDigits(month)}-${twoDigits(Math.min(day, daysIn(year, month)))}`
  return withTime ? `${date} ${twoDigits(hour)}:${twoDigits(minute)}:00` : date
}

/** Returns the "09:30" in a time of day or in a date with time; empty if there is none. */
export function timeIn(text: unknown): string {
  const [, hour, minute] = String(text ?? '').match(/(\d{1,2}):(\d\d)/) ?? []
  return hour ? `${twoDigits(Number(hour))}:${minute}` : ''
}

export const daysIn = (year: number, month: number) => new Date(year, month, 0).getDate()

/** Returns whether two texts name the same day: "2019-3-4" and "2019-03-04" do. */
export const isSameDay = (one: string, other: string) => shownDate(one, false) === shownDate(other, false)

/** Returns the day before or after, without leading zeros: "2019-3-4". The servers accept both formats. */
export function stepDay(day: string, direction: 'pre' | 'next'): string {
  const [year, month, date] = partsOf(day)!
  const stepped = new Date(year, month - 1, date + (direction === 'pre' ? -1 : 1))
  return [stepped.getFullYear(), stepped.getMonth() + 1, stepped.getDate()].join('-')
}
