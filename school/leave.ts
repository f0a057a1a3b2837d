// How long a leave is. Applicants type the number of days, and an approval may depend on it.
import { Refusal } from './query'
import type { School } from './school'

const halfDays = [
  ['08:00:00', '12:00:00'],
  ['14:00:00', '18:00:00'],
]
const aDay = 24 * 60 * 60 * 1000
const dateOf = (time: unknown) => String(time).slice(0, 10)

/** Returns the number of days that the applicant has typed, but at least the working days between the two times. */
export function leaveDays(typed: unknown, begin: unknown, end: unknown, school: School): unknown {
  const isTime = (time: unknown) => /^\d{4}-\d\d-\d\d \d\d:\d\d/.test(String(time))
  if (!isTime(begin) || !isTime(end) || String(begin) > String(end)) throw new Refusal('请假时间有误')
  const days = workingDays(String(begin), String(end), school)
  return Number(typed) >= days ? typed : String(days)
}

/** Counts half days: a leave takes one if it covers any part of it. */
function workingDays(begin: string, end: string, { store }: School): number {
  const plans = store.rows('srv_public_calendar_time_plan_setting')
  const holidays = plans.filter(({ plan_type }) => plan_type === '法定假')
  const isFree = (day: string) =>
    new Date(day).getUTCDay() % 6 === 0 ||
    holidays.some(({ begin_time, end_time }) => dateOf(begin_time) <= day && day <= dateOf(end_time))
  let halves = 0
  for (let time = Date.parse(dateOf(begin)); time <= Date.parse(dateOf(end)); time += aDay) {
    const day = new Date(time).toISOString().slice(0, 10)
    const taken = halfDays.filter(([from, until]) => begin < `${day} ${until}` && `${day} ${from}` < end)
    if (!isFree(day)) halves += taken.length
  }
  return halves / 2
}
