import { textOf } from '../../backend/records'
import type { RowOf, Value } from '../../backend/tables'

export interface Department {
  dept_name: string
  subthings: { major_name?: Value; img_url?: Value }[]
}

/** Groups the majors by department, in the order of each department's first major. */
export function createDateObject(majors: RowOf<'srv_tch_bscinfo_major_info'>[]): Department[] {
  return [...new Set(majors.map((major) => textOf(major.dept_name)))].map((dept_name) => ({
    dept_name,
    subthings: majors
      .filter((major) => textOf(major.dept_name) === dept_name)
      .map(({ major_name, img_url }) => ({ major_name, img_url })),
  }))
}
