import { textOf } from '../../backend/records'
import type { RowOf } from '../../backend/tables'

/** Returns the name of a department, or its number if the stored list doesn't have it. */
export function departmentName(number: unknown, departments?: RowOf<'deptService'>[]): unknown {
  return departments?.find((department) => isSame(department?.dept_number, number))?.dept_name ?? number
}

/** Compares a number with a text by value, because one service sends 7 where another sends "07". */
function isSame(one: unknown, other: unknown): boolean {
  if (!textOf(one) || !textOf(other)) return false
  return typeof one === typeof other ? one === other : Number(one) === Number(other)
}
