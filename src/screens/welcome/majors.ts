import { textOf, type Row } from '../../backend/records'

export interface Department {
  dept_name: string
  subthings: { major_name?: string; img_url?: string }[]
}

/** The majors by department, each department at the place of its first major. */
export function createDateObject(majors: Row[]): Department[] {
  return [...new Set(majors.map((major) => textOf(major.dept_name)))].map((dept_name) => ({
    dept_name,
    subthings: majors
      .filter((major) => textOf(major.dept_name) === dept_name)
      .map(({ major_name, img_url }) => ({ major_name, img_url })),
  }))
}
