import { NewDate, twoDigits } from '../../backend/times'

const startHours = [9, 11, 13, 15, 17, 19, 21]

export const timeArr = startHours.map((hour) => `${twoDigits(hour)}:00-${hour + 2}:00`)

/** The slot that holds the time two hours from now; the next first slot when none does. */
export function defaultDelivery(now: Date): { delivery_date: string; delivery_time: string } {
  const arrival = now.getHours() + 2 + (now.getMinutes() * 60 + now.getSeconds()) / 3600
  const isTooLate = arrival > 23
  const day = new Date(now.getFullYear(), now.getMonth(), now.getDate() + Number(isTooLate))
  const slot = isTooLate ? 0 : startHours.findLastIndex((hour) => hour <= arrival)
  return { delivery_date: NewDate(4, day), delivery_time: timeArr[Math.max(slot, 0)]! }
}
