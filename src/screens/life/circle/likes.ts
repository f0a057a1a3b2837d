import { textOf, type Query, type Row } from '../../../backend/records'
import { write, type Desk } from '../../../backend/writes'
import type { Board } from './boards'

const underWay = new WeakSet<Row>()

export const isLiked = ({ upvote_id }: Row) => textOf(upvote_id) !== ''

/** Likes a row or takes the like back, and notes it in the row's `upvote_id`. True when the server has it. */
export async function toggleLike(app: Desk, { likes }: Board, row: Row): Promise<boolean> {
  if (row.id == null || underWay.has(row)) return false
  const wasLiked = isLiked(row)
  const change: Query = wasLiked
    ? { queryMethod: 'commonDelete', interfaceName: 'delete', conditions: [{ id: row.upvote_id }] }
    : { queryMethod: 'commonAdd', interfaceName: 'add', data: [{ [likes.key]: row.id }] }

  underWay.add(row)
  const { isStored, answer } = await write(
    app,
    { serviceName: likes.service, ...change },
    { successBy: 'state' },
  )
  underWay.delete(row)
  if (isStored) row.upvote_id = wasLiked ? null : answer?.ids?.[0]?.id
  return isStored
}

/** The toggle of lists, which count by themselves and read nothing again. */
export async function likeInPlace(app: Desk, board: Board, row: Row): Promise<void> {
  const count = (Number(row.upvote_count) || 0) + (isLiked(row) ? -1 : 1)
  if (await toggleLike(app, board, row)) row.upvote_count = count
}
