// How long a leave is. Applicants type the number of days, and an approval may depend on it.
import { Refusal } from './query'
import type { School } from './school'

const halfDays = [
  ['08:00:00', '12:00:00'],
  ['14:00:00', '18:00:00'],
]
const anHour = 60 * 60 * 1000
const aDay = 24 * anHour
const dateOf = (time: unknown) => String(time).slice(0, 10)

/**
 * Returns the number of days that the applicant has typed, but at least the working days between the two times. A leave from
 * 9:00 until 9:00 on the next day is one day, and an hour may be typed as 0.1.
 */
export function leaveDays(typed: unknown, begin: unknown, end: unknown, school: School): unknown {
  const isTime = (time: unknown) => /^\d{4}-\d\d-\d\d \d\d:\d\d/.test(String(time))
  if (!isTime(begin) || !isTime(end) || String(begin) > String(end)) throw new Refusal('请假时间有误')
  const days = workingHours(String(begin), String(end), school) / 8
  return Number(typed || 0) >= Math.floor(days * 10) / 10 ? typed : String(Math.ceil(days * 2) / 2)
}

function workingHours(begin: string, end: string, { store }: School): number {
  const plans = store.rows('srv_public_calendar_time_plan_setting')
  const holidays = plans.filter(({ plan_type }) => plan_type === '法定假')
  const isFree = (day: string) =>
    new Date(day).getUTCDay() % 6 === 0 ||
    holidays.some(({ begin_time, end_time }) => dateOf(begin_time) <= day && day <= dateOf(end_time))
  let time = 0
  for (let date = Date.parse(dateOf(begin)); date <= Date.parse(dateOf(end)); date += aDay) {
    const day = new Date(date).toISOString().slice(0, 10)
    if (isFree(day)) continue
    for (const [from, until] of halfDays) {
      const [, first] = [begin, `${day} ${from}`].sort()
      const [last] = [end, `${day} ${until}`].sort()
      time += Math.max(0, Date.parse(last!) - Date.parse(first!))
    }
  }
  return time / anHour
}
