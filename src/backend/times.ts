/**
 * Returns the time as the servers and screens write it:
 * 1 "20170902080509", 2 "2017-09-02 08:05:09", 3 "08:05", 4 "2017-09-02", 5 2017 (a number), 6 "09-02".
 */
export function NewDate(form: 5, now?: Date): number
export function NewDate(form: 1 | 2 | 3 | 4 | 6, now?: Date): string
export function NewDate(form: number, now = new Date()) {
  const year = now.getFullYear()
  const date = [now.getMonth() + 1, now.getDate()].map(twoDigits)
  const time = [now.getHours(), now.getMinutes(), now.getSeconds()].map(twoDigits)
  switch (form) {
    case 1:
      return [year, ...date, ...time].join('')
    case 2:
      return `${[year, ...date].join('-')} ${time.join(':')}`
    case 3:
      return time.slice(0, 2).join(':')
    case 4:
      return [year, ...date].join('-')
    case 5:
      return year
    case 6:
      return date.join('-')
  }
}

/**
 * Returns the clock time at the schools (UTC+8), wherever the phone is: "2024-03-05T07:30:00.000Z". Ignore the "Z": the
 * digits are never converted.
 */
export const schoolTime = (now = new Date()) => new Date(now.getTime() + 8 * 60 * 60 * 1000).toISOString()

/** "05" for 5. */
export const twoDigits = (part: number) => String(part).padStart(2, '0')

/** Milliseconds from one date text to another; NaN when one can't be read. */
export function timeLeadTime(time1: string, time2: string): number {
  const instant = (text: string) => new Date(text.replaceAll('-', '/')).getTime()
  return instant(time2) - instant(time1)
}

/** Returns whether a local time has been reached, to the second. False if it can't be parsed. */
export const isReached = (time: unknown, now = new Date()) => timeLeadTime(String(time), NewDate(2, now)) >= 0
