// The days of a month in the school calendar, and the plan entries for them.
import { textOf } from '../../backend/records'
import type { RowOf, Value } from '../../backend/tables'
import { NewDate } from '../../backend/times'
import { daysIn } from '../../ui/dates/dateText'

/** A holiday, an activity or another dated entry of the school's plan; first and last day are included. */
export type TimePlanSetting = RowOf<'srv_public_calendar_time_plan_setting'>

/** One line of the summary below the grid. */
export interface MonthHoliday {
  day: string
  title: Value
}

/** Returns weeks from Sunday to Saturday. Days of the neighbouring months fill the first and the last one. */
export function weeksOf(month: Date): Date[][] {
  const [year, index] = [month.getFullYear(), month.getMonth()]
  const before = new Date(year, index, 1).getDay()
  const count = Math.ceil((before + daysIn(year, index + 1)) / 7)
  return Array.from({ length: count }, (_, week) =>
    Array.from({ length: 7 }, (_, day) => new Date(year, index, 1 - before + 7 * week + day)),
  )
}

/** Returns the plan entry for a day. If entries overlap, the last one in the list wins. */
export function planOn(day: Date, plans: TimePlanSetting[]): TimePlanSetting | undefined {
  const key = NewDate(4, day)
  return plans.findLast(({ begin_time, end_time }) => {
    const [first, last] = [begin_time, end_time || begin_time].map((time) =>
      textOf(time).slice(0, key.length),
    )
    return first && last && first <= key && key <= last
  })
}

/** Returns the planned days among `days`. Consecutive days with the same title and type are merged. */
export function holidaysIn(days: Date[], plans: TimePlanSetting[]): MonthHoliday[] {
  const runs: { first: Date; last: Date; plan: TimePlanSetting }[] = []
  let before: TimePlanSetting | undefined
  for (const day of days) {
    const plan = planOn(day, plans)
    const goesOn = plan?.plan_title === before?.plan_title && plan?.plan_type === before?.plan_type
    if (plan?.plan_title && goesOn) runs.at(-1)!.last = day
    else if (plan?.plan_title) runs.push({ first: day, last: day, plan })
    before = plan
  }
  return runs.map(({ first, last, plan }) => ({
    day: `${first === last ? '' : `${dayText(first)}-`}${dayText(last)}:`,
    title: plan.plan_title,
  }))
}

function dayText(day: Date): string {
  return `${day.getMonth() + 1}月${day.getDate()}日`
}
