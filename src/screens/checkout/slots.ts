import { NewDate, twoDigits } from '../../backend/times'

interface Delivery {
  /** "2018-03-05" */
  delivery_date: string
  /** One of `timeArr`. */
  delivery_time: string
}

const startHours = [9, 11, 13, 15, 17, 19, 21]

export const timeArr = startHours.map((hour) => `${twoDigits(hour)}:00-${hour + 2}:00`)

/** Returns the slot that contains the time two hours from now, or the next slot at 09:00 if none does. */
export function defaultDelivery(now: Date): Delivery {
  const arrival = now.getHours() + 2 + (now.getMinutes() * 60 + now.getSeconds()) / 3600
  const slot = arrival > 23 ? 0 : startHours.findLastIndex((hour) => hour <= arrival)
  return nextDelivery(timeArr[Math.max(slot, 0)]!, now)
}

/** Returns the slot with its date: today, or tomorrow if the slot has already ended today. */
export function nextDelivery(delivery_time: string, now: Date): Delivery {
  const isOver = now.getHours() >= startHours[timeArr.indexOf(delivery_time)]! + 2
  const day = new Date(now.getFullYear(), now.getMonth(), now.getDate() + Number(isOver))
  return { delivery_date: NewDate(4, day), delivery_time }
}
