// Rows that only those whom they name may read or change.
import type { Row } from './query'

/** For `readable` and `changeable`: one of these columns holds the user's number. */
export const namedIn =
  (...columns: string[]) =>
  (row: Row, user: Row) =>
    columns.some((column) => row[column] === user.user_number)

/** Likewise for what the school keeps about students: a student gets his own, and who works here gets all. */
export const ofStudent =
  (column: string, key: 'uid' | 'user_number' = 'uid') =>
  (row: Row, user: Row) =>
    user.user_type !== '2' || String(row[column]) === user[key]
