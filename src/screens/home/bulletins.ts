import { isSameText, textOf } from '../../backend/records'
import type { RowOf, Value } from '../../backend/tables'
import { beginningOf } from '../../ui/texts/beginning'

/** An announcement or a piece of news, as lists show it. */
export type BulletinRow = RowOf<'srv_oa_pubinfo_bulletin'>

/** Lists are sorted by `stick`, ascending; 1 marks a pinned bulletin. */
export const isPinned = ({ stick }: BulletinRow) => Number(stick) === 1

export const subTitle = (title: unknown) => cut(title, 20)

/** Returns the name of a department, or its number if the name isn't known. */
export function getdeptname(number: Value, departments: RowOf<'deptService'>[]): string {
  const name = departments.find(({ dept_number }) => isSameText(dept_number, number))?.dept_name ?? number
  return cut(name, 6)
}

/** Android phones show "2018-9-3 8:05" for "2018-09-03 08:05:00". */
export function getTime(time: unknown, platform: string): string {
  const text = textOf(time)
  const parts = /^(\d+)-0?(\d+)-0?(\d+)[ T]0?(\d+):(\d\d).*/
  return platform === 'android' ? text.replace(parts, '$1-$2-$3 $4:$5') : text
}

function cut(value: unknown, length: number): string {
  const text = textOf(value)
  return text.length > length ? `${beginningOf(text, length)}...` : text
}
