// Access rules for tables whose rows belong to certain users.
import type { Row } from './query'

export const isStaff = (user: Row) => String(user.user_number).startsWith('T')

/** For `readable` and `changeable`: allows a row if one of these columns holds the user's number. */
export const namedIn =
  (...columns: string[]) =>
  (row: Row, user: Row) =>
    columns.some((column) => row[column] === user.user_number)

/** For `readable` and `changeable` of records about students: students get only their own, everybody else gets all. */
export const ofStudent =
  (column: string, key: 'uid' | 'user_number' = 'uid') =>
  (row: Row, user: Row) =>
    user.user_type !== '2' || String(row[column]) === user[key]
