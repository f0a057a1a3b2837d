import { NewDate, twoDigits } from '../../backend/times'

interface Delivery {
  /** "2018-03-05" */
  delivery_date: string
  /** One of `timeArr`. */
  delivery_time: string
}

const startHours = [9, 11, 13, 15, 17, 19, 21]

export const timeArr = startHours.map((hour) => `${twoDigits(hour)}:00-${hour + 2}:00`)

/** The slot that holds the time two hours from now; the next first slot when none does. */
export function defaultDelivery(now: Date): Delivery {
  const arrival = now.getHours() + 2 + (now.getMinutes() * 60 + now.getSeconds()) / 3600
  const slot = arrival > 23 ? 0 : startHours.findLastIndex((hour) => hour <= arrival)
  return nextDelivery(timeArr[Math.max(slot, 0)]!, now)
}

/** A slot that is over today means tomorrow. */
export function nextDelivery(delivery_time: string, now: Date): Delivery {
  const isOver = now.getHours() >= startHours[timeArr.indexOf(delivery_time)]! + 2
  const day = new Date(now.getFullYear(), now.getMonth(), now.getDate() + Number(isOver))
  return { delivery_date: NewDate(4, day), delivery_time }
}
