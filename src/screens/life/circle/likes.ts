import { adding, deleting, textOf, type Query } from '../../../backend/records'
import type { RowOf } from '../../../backend/tables'
import { write, type Desk, type Outcome } from '../../../backend/writes'
import type { Board } from './boards'
import type { Post } from '../tables'

const underWay = new WeakSet<Post>()

export const isLiked = ({ upvote_id }: Post) => textOf(upvote_id) !== ''

/** Likes a row or removes the like, and updates its `upvote_id`. Does nothing while an earlier tap is being sent. */
export async function toggleLike(app: Desk, { likes }: Board, row: Post): Promise<Outcome | undefined> {
  if (row.id == null || underWay.has(row)) return undefined
  const wasLiked = isLiked(row)
  const like: RowOf<typeof likes.service> = { [likes.key]: row.id }
  // Unlike all other services, those for likes expect their conditions as a row.
  const change: Query = wasLiked
    ? { ...deleting(likes.service, []), condition: undefined, conditions: [{ id: row.upvote_id }] }
    : adding(likes.service, [like])

  underWay.add(row)
  const outcome = await write(app, change, { once: false })
  underWay.delete(row)
  if (outcome.isStored) row.upvote_id = wasLiked ? null : outcome.answer?.ids?.[0]?.id
  return outcome
}

/** Toggles a like in a list, and updates its count on the phone. Calls `reread` only if there is no response. */
export async function likeInPlace(app: Desk, board: Board, row: Post, reread: () => unknown): Promise<void> {
  const count = (Number(row.upvote_count) || 0) + (isLiked(row) ? -1 : 1)
  const outcome = await toggleLike(app, board, row)
  if (outcome?.isStored) row.upvote_count = count
  else if (outcome && !outcome.answer) reread()
}
