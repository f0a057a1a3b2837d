import { textOf, type Query, type Row } from '../../../backend/records'
import { write, type Desk, type Outcome } from '../../../backend/writes'
import type { Board } from './boards'

const underWay = new WeakSet<Row>()

export const isLiked = ({ upvote_id }: Row) => textOf(upvote_id) !== ''

/** Likes a row or takes the like back, and notes it in the row's `upvote_id`. Nothing while it is under way. */
export async function toggleLike(app: Desk, { likes }: Board, row: Row): Promise<Outcome | undefined> {
  if (row.id == null || underWay.has(row)) return undefined
  const wasLiked = isLiked(row)
  const change: Query = wasLiked
    ? { queryMethod: 'commonDelete', interfaceName: 'delete', conditions: [{ id: row.upvote_id }] }
    : { queryMethod: 'commonAdd', interfaceName: 'add', data: [{ [likes.key]: row.id }] }

  underWay.add(row)
  const outcome = await write(app, { serviceName: likes.service, ...change }, { successBy: 'state' })
  underWay.delete(row)
  if (outcome.isStored) row.upvote_id = wasLiked ? null : outcome.answer?.ids?.[0]?.id
  return outcome
}

/** The toggle of lists, which count by themselves. Only after a lost answer they must `reread` what became of it. */
export async function likeInPlace(app: Desk, board: Board, row: Row, reread: () => unknown): Promise<void> {
  const count = (Number(row.upvote_count) || 0) + (isLiked(row) ? -1 : 1)
  const outcome = await toggleLike(app, board, row)
  if (outcome?.isStored) row.upvote_count = count
  else if (outcome && !outcome.answer) reread()
}
