import { textOf } from '../../backend/records'
import type { Value } from '../../backend/tables'
import type { Comment, Reply } from './tables'

/** A customer's comment on a dish, with the stall's reply once one is known. */
export interface DishComment extends Comment {
  comm_name: Value
  isback: boolean
  revertinfor?: Value
}

export function commentOf(row: Comment): DishComment {
  const author =
    row.is_anonymous === '是' ? { comm_name: '匿名', img_no: '' } : { comm_name: row.create_user }
  return { ...row, ...author, isback: false }
}

/** A reply belongs to an order, not to a dish. The last reply in the list shows on the order's first comment. */
export function withReplies(comments: DishComment[], replies: Reply[]): DishComment[] {
  const replyTo = new Map(replies.map((reply) => [textOf(reply.order_no), reply])) // keeps the last one of each order
  return comments.map((comment) => {
    const order_no = textOf(comment.order_no)
    const reply = replyTo.get(order_no)
    replyTo.delete(order_no)
    return reply ? { ...comment, isback: true, revertinfor: reply.comment } : comment
  })
}
