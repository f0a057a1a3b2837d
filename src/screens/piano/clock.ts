// The piano rooms use three kinds of "today": the UTC day, the day in UTC+8 and the phone's own.
import { NewDate } from '../../backend/times'
import { booked, halvesOf, inUse, occupied } from './piano'
import type { Hour } from './tables'

const oneDay = 24 * 60 * 60 * 1000
const hoursOf = (unit: Hour) => halvesOf(unit.time_unit).map((half) => parseInt(half)) as [number, number]

/** Returns the four days that can be booked. They are UTC days: before 08:00 in China, the first one is yesterday. */
export function windowOf(now: Date): string[] {
  return [0, 1, 2, 3].map((days) => new Date(now.getTime() + days * oneDay).toISOString().slice(0, 10))
}

export function isExpired({ use_date, time_unit }: Hour, now: Date): boolean {
  const [, end] = halvesOf(time_unit)
  return !!end && now >= new Date(`${use_date}T${end.padStart(5, '0')}`)
}

/** Adds `overState` to an hour of today, and marks it as occupied once its booking has begun or its use has ended. */
export function marked(unit: Hour, day: string, now: Date): Hour {
  if (day !== NewDate(4, now)) return unit
  const [hasBegun, hasEnded] = hoursOf(unit).map((edge) => now.getHours() >= edge)
  const isOccupied = (unit.user_state === booked && hasBegun) || (unit.user_state === inUse && hasEnded)
  return {
    ...unit,
    user_state: isOccupied ? occupied : unit.user_state,
    overState: hasEnded ? '过期' : '未过期',
  }
}

/** Returns whether the hour is over. A running hour can still be booked. */
export function isPast(unit: Hour, day: string, now: Date): boolean {
  const today = NewDate(4, now)
  return day === today ? now.getHours() >= hoursOf(unit)[1] : day < today
}

/** Returns whether a lock password can be created: both the phone's day and the UTC day must be the day of use. */
export function isDayOfUse(day: unknown, now: Date): boolean {
  return day === NewDate(4, now) && day === windowOf(now)[0]
}
