import { findLost, traceOf } from '../../backend/finding'
import { desc, eq, isEmpty, reading } from '../../backend/records'
import {
  finder,
  hidden,
  pictures,
  plainAdd,
  plainDetail,
  recordsOf,
  select,
  text,
  textarea,
} from '../../runtime'

// Replies to advices.

const columns = {
  advice_id: finder(
    '意见编号',
    // Newest first, because the picker lists only fifteen.
    { ...recordsOf('srv_oa_pubinfo_advice_apply', 'apply_no', 'apply_name'), orders: [desc('create_time')] },
    { star: true, fieldsMap4Finder: { apply_name: 'apply_name' } },
  ),
  apply_name: text('意见名称'),
  reply_type: select('回复类型', ['采纳', '部分采纳', '解释说明', '其他']),
  reply_content: textarea('回复内容', { required: true }),
  reply_file_no: pictures('回复附件'),
  create_time: text('创建时间'),
  create_user: text('创建人'),
  remark: textarea('备注'),
}

const service = 'srv_oa_pubinfo_advice_reply'
const family = { service, columns }

export const adviceReplyQueryAdd = plainAdd({
  ...family,
  title: '意见回复',
  fields: [['apply_name', hidden], 'advice_id', 'reply_type', 'reply_content', 'reply_file_no', 'remark'],
  completeTip: '回复成功!',
  actions: {
    apply: {
      executor: {
        // No list shows the replies. So if the response is lost, the app looks for the reply: the user can't.
        once: ({ ctrl, user, record: { advice_id, reply_type, reply_content, remark } }) => ({
          kind: `reply to advice ${advice_id}`,
          table: service,
          note: traceOf({ reply_type, reply_content, remark }),
          find: (lost) => {
            const ofAdvice = isEmpty(advice_id) ? [] : [eq('advice_id', advice_id)] // the form accepts none
            const own = [...ofAdvice, eq('create_user', user.user_number)]
            return findLost(ctrl.api, reading(service, own), lost)
          },
        }),
      },
    },
  },
  prefill: {
    advice_id: ({ params }) => ({ apply_no: params.advice_id, apply_name: params.apply_name }),
    apply_name: ({ params }) => params.apply_name,
  },
})

export const adviceReplyQueryDetail = plainDetail({
  ...family,
  title: '意见回复',
  fields: [
    'advice_id',
    'reply_type',
    'reply_content',
    'reply_file_no',
    'create_time',
    'create_user',
    'remark',
  ],
})
