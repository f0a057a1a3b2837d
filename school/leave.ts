// How long a leave is. Applicants type the number of days, and an approval may depend on it.
import type { School } from './school'

const halfDays = [
  ['08:00:00', '12:00:00'],
  ['14:00:00', '18:00:00'],
]

/** Returns the number of days that the applicant has typed, but at least the working days between the two times. */
export function leaveDays(typed: unknown, begin: unknown, end: unknown, school: School): unknown {
  const days = workingDays(String(begin), String(end), school)
  return Number(typed) >= days ? typed : String(days)
}

function workingDays(begin: string, end: string, { store }: School): number {
  const isHoliday = (day: string) =>
    store
      .rows('srv_public_calendar_time_plan_setting')
      .some(
        (row) =>
          row.plan_type === '法定假' &&
          String(row.begin_time).slice(0, 10) <= day &&
          day <= String(row.end_time).slice(0, 10),
      )
  let days = 0
  for (
    let time = Date.parse(begin.slice(0, 10));
    time <= Date.parse(end.slice(0, 10));
    time += 24 * 60 * 60 * 1000
  ) {
    const day = new Date(time).toISOString().slice(0, 10)
    if (new Date(time).getUTCDay() % 6 === 0 || isHoliday(day)) continue
    days += halfDays.filter(([from, until]) => begin < `${day} ${until}` && `${day} ${from}` < end).length / 2
  }
  return days
}
