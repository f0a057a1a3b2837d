// Rows that only their owners may read or change.
import type { Ask } from './area'
import { matches, Refusal, type Row } from './query'
import { baseName, kindOf } from './store'

/** For `services`: a row is changed or deleted only by a user whom one of these columns names. */
export const onlyOwner =
  (...columns: string[]) =>
  ({ query, school, user }: Ask): undefined => {
    if (!['update', 'delete'].includes(kindOf(query))) return
    const isOwn = (row: Row) => namedIn(...columns)(row, user)
    const hit = school.store.rows(baseName(query)).filter((row) => matches(row, query))
    if (!hit.every(isOwn)) throw new Refusal('不能修改别人的记录')
  }

/** For `readable`: a row is read only by a user whom one of these columns names. */
export const namedIn =
  (...columns: string[]) =>
  (row: Row, user: Row) =>
    columns.some((column) => row[column] === user.user_number)
