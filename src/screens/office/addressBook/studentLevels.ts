import { eq, reading, textOf, type Query } from '../../../backend/records'
import type { RowOf } from '../../../backend/tables'
import { newestFirst } from '../Trail'
import type { Department } from '../tables'

// The levels of the student directory: teaching departments, then enrolment years, then classes.

const teachingRoot = 'TAVROJX'
const firstYear = 2017

/** Returns the query for the level after these breadcrumbs. Undefined if one of them has no key. */
export function questionOf(path: Department[]): Query | undefined {
  if (path.some(({ dept_number }) => !dept_number)) return undefined
  const keyOf = (type?: string) => path.findLast(({ dept_type }) => kindOf(dept_type) === type)?.dept_number
  const chosen = [
    eq('department_id', keyOf()),
    eq('enrollment_year', keyOf('year')),
    eq('class_id', keyOf('class')),
  ].filter(({ value }) => value)

  if (keyOf('class')) return reading('srv_stu_student_info_basic_one', chosen, newestFirst)
  if (keyOf('year')) return reading('srv_stu_class_info_basic', chosen, newestFirst)
  const teaching = [eq('parent_number', keyOf() ?? teachingRoot), eq('dept_class', '教学系/部')]
  return reading('deptService', teaching, newestFirst)
}

/** Returns "year", "class" or, for a department, undefined: its `dept_type` has a different meaning on the server. */
const kindOf = (dept_type: unknown) => ['year', 'class'].find((kind) => kind === dept_type)

export function yearEntry(year: unknown): Department {
  return { dept_type: 'year', dept_number: Number(year), dept_name: `${textOf(year)}级学生` }
}

export function classEntry(row: RowOf<'srv_stu_class_info_basic'>): Department {
  return { ...row, dept_type: 'class', dept_number: row.id, dept_name: row.class_name }
}

/** Returns the years to show until the server has sent the enrolment years. */
export function provisionalYears(thisYear: number): number[] {
  return [firstYear, ...[1, 2, 3, 4, 5].map((age) => thisYear - age)]
}
