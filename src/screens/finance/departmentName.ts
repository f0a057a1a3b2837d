import { textOf } from '../../backend/records'
import type { RowOf } from '../../backend/tables'

/** The name that the stored department list has for a number; otherwise the number as it came. */
export function departmentName(number: unknown, departments?: RowOf<'deptService'>[]): unknown {
  return departments?.find((department) => isSame(department?.dept_number, number))?.dept_name ?? number
}

/** One service sends 7 where another sends "07". Two texts are compared as they stand. */
function isSame(one: unknown, other: unknown): boolean {
  if (!textOf(one) || !textOf(other)) return false
  return typeof one === typeof other ? one === other : Number(one) === Number(other)
}
