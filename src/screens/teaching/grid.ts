import { textOf } from '../../backend/records'

import type { Band } from './tables'

// The positions of a week's courses. The server sends one row per band, such as "1-2节", with a column per weekday.

export interface Grid {
  /** How many sections the day is drawn with. */
  sections: number
  courses: Course[]
}

export interface Course {
  text: string
  /** 0 is Monday, as in `day_of_week`. */
  day: number
  first: number
  last: number
  /** The server's row of the course, with the section band, the class and the teacher. */
  row: Band
}

const weekdays = ['monday', 'tuesday', 'wednesday', 'thursday', 'friday', 'saturday', 'sunday'] as const
const fewestSections = 11

/**
 * Returns the grid. Of overlapping courses, only the one that starts first is drawn. If several start together, it is
 * the one in the first row.
 */
export function gridOf(rows: Band[]): Grid {
  // A server that sorts texts sends "11-12节" before "3-4节".
  const bands = rows.flatMap(bandOf).sort((one, other) => one.first - other.first)
  const courses = weekdays.flatMap((weekday, day) => {
    const drawn: Course[] = []
    for (const band of bands) {
      const text = textOf(band.row[weekday])
      if (text && band.first > (drawn.at(-1)?.last ?? 0)) drawn.push({ ...band, text, day })
    }
    return drawn
  })
  return { sections: Math.max(fewestSections, ...bands.map(({ last }) => last)), courses }
}

/** Parses "1-2节" and "3节". A row with any other text is left out. */
function bandOf(row: Band): Pick<Course, 'first' | 'last' | 'row'>[] {
  const [from, to = from] = textOf(row.course_section).replaceAll('节', '').split('-')
  const [first, last] = [Number(from), Number(to)]
  return first >= 1 && first <= last && last < 100 ? [{ first, last, row }] : []
}
