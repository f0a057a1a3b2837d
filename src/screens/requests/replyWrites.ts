import type { Row } from '../../backend/records'
import type { RowOf } from '../../backend/tables'

export interface Reply {
  request_id: unknown
  reply_type: string
  reply_opinion?: string
  /** The name of who replies. */
  user_disp?: string
  /** The leader who was picked. He may be left over from a "转交" that became another type. */
  leader?: RowOf<'srv_user_disp'>
}

export type Step = 'apply' | 'applya' | 'toUpdate' | 'toUpdateuser'

/** The row that each step of a reply writes. A "转交" opens a reply for the next leader; the others end the request. */
export function replyWrites(reply: Reply): Partial<Record<Step, Row>> {
  const { request_id, reply_type, reply_opinion, user_disp, leader } = reply
  const own = { request_id, reply_type, reply_opinion, reply_state: '已处理', leader_uid2: user_disp }
  const toUpdateuser = { biz_status: '已处理' }
  if (reply_type !== '转交') return { apply: own, toUpdate: { proc_state: '已批复' }, toUpdateuser }

  const leader_uid = leader?.user_number
  return {
    apply: { ...own, leader_uid },
    applya: {
      request_id,
      reply_type: '提交请示',
      reply_state: '未处理',
      leader_uid,
      leader_uid2: leader?.user_disp,
    },
    toUpdateuser,
  }
}
