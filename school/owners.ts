// Access rules for tables whose rows belong to certain users.
import type { Row } from './query'

export const isStaff = (user: Row) => String(user.user_number).startsWith('T')
export const isStudent = (user: Row) => user.user_type === '2'
export const isFleetStaff = (user: Row) => isStaff(user) && user.dept_name === '后勤处'

/** Allows a row if one of these columns holds the user's number, `uid` or identity number. */
export const namedIn =
  (...columns: string[]) =>
  (row: Row, { user_number, uid, id_card }: Row) =>
    columns.some((column) => row[column] != null && [user_number, uid, id_card].includes(String(row[column])))
