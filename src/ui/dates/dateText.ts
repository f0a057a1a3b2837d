import { twoDigits } from '../../backend/times'

/** The parts of a date as the user reads them: year, month, day, hour, minute. */
export type DateParts = [year: number, month: number, day: number, hour: number, minute: number]

/** "20190510093000" and "2019-05-10T09:30:00.000Z" as "2019-05-10 09:30:00"; any other text as it stands. */
export function plainTime(text: string): string {
  return text.replace(/^(\d{4})-?(\d\d)-?(\d\d)T?(\d\d):?(\d\d):?(\d\d)(\.\d+)?Z?$/, '$1-$2-$3 $4:$5:$6')
}

/** Takes the digits as they stand, so that no time zone can move them. */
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

/** "2019-05-10 09:30:00", or the day alone. A day that its month lacks becomes the month's last. */
export function dateText([year, month, day, hour, minute]: DateParts, withTime: boolean): string {
  const date = `${year}-${twoDigits(month)}-${twoDigits(Math.min(day, daysIn(year, month)))}`
  return withTime ? `${date} ${twoDigits(hour)}:${twoDigits(minute)}:00` : date
}

/** "09:30" out of a time of day or a date with its time; empty when there is none. */
export function timeIn(text: unknown): string {
  const [, hour, minute] = String(text ?? '').match(/(\d{1,2}):(\d\d)/) ?? []
  return hour ? `${twoDigits(Number(hour))}:${minute}` : ''
}

export const daysIn = (year: number, month: number) => new Date(year, month, 0).getDate()
