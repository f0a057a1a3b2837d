import { isSameText, type Row } from '../../backend/records'

export type Step = 'apply' | 'applya' | 'toUpdate' | 'toUpdateuser'

/**
 * Returns the row that each step writes for a leader's reply. A "转交" (forwarding) adds an open reply for the next
 * leader. The other types finish the request.
 */
export function replyWrites(request_id: unknown, filled: Row): Partial<Record<Step, Row>> {
  const { reply_type_type: reply_type, reply_opinion, leader_uid, leader_uid2, leader_disp } = filled
  const own = { request_id, reply_type, reply_opinion, reply_state: '已处理', leader_uid2 }
  const toUpdateuser = { biz_status: '已处理' }
  // Without `leader_uid`, which may be left over from a "转交" that the user has changed to another type.
  if (reply_type !== '转交') return { apply: own, toUpdate: { proc_state: '已批复' }, toUpdateuser }
  return {
    apply: { ...own, leader_uid },
    applya: {
      request_id,
      reply_type: '提交请示',
      reply_state: '未处理',
      leader_uid,
      leader_uid2: leader_disp,
    },
    // A leader who forwards a request to themselves still has to answer it.
    ...(!isSameText(leader_uid, filled.user_number) && { toUpdateuser }),
  }
}
