import { partsOf } from '../../ui/dates/dateText'

/** Returns the day before or after, without leading zeros, as the request for a chosen day has it: "2020-2-29". */
export function steppedDay(day: string, direction: 'pre' | 'next'): string {
  const [year, month, date] = partsOf(day)!
  const stepped = new Date(year, month - 1, date + (direction === 'pre' ? -1 : 1))
  return [stepped.getFullYear(), stepped.getMonth() + 1, stepped.getDate()].join('-')
}

/** Returns the message for an invalid range of days, or undefined if it is valid. */
export function objectionTo(start_date?: string | null, end_date?: string | null): string | undefined {
  if (!start_date) return '开始时间不能为空'
  if (!end_date) return '结束时间不能为空'
  return start_date > end_date ? '开始时间不能大于结束时间' : undefined
}
