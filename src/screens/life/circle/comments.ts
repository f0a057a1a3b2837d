import { isSameText } from '../../../backend/records'
import type { Board } from './boards'
import type { Comment } from '../tables'

export type Thread = Comment & { revertlist: Comment[] }

/** Returns the comments, newest first, each with its replies, oldest first. `rows` must be sorted oldest first. */
export function handcomment({ comments: { isReply } }: Board, rows: Comment[]): Thread[] {
  const replies = rows.filter(isReply)
  return rows
    .filter((row) => !isReply(row))
    .map((comment) => ({
      ...comment,
      revertlist: replies.filter(({ reply_id }) => reply_id != null && isSameText(reply_id, comment.id)),
    }))
    .reverse()
}

/** Returns why a text can't be a comment or a reply, or undefined if it can. */
export function objectionTo(text: string): string | undefined {
  if (!text) return '回复内容为空回复失败'
  return text.length > 30 ? '输入内容过长回复失败' : undefined
}
