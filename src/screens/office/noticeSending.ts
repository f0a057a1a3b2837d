import {
  datetime,
  input,
  note,
  pictures,
  processAdd,
  processAndRecord,
  processDetail,
  processList,
  reset,
  select,
  text,
  unsent,
  user,
  users,
  yesOrNo,
} from '../../runtime'

// Staff apply to send a notice; once it is approved, the server delivers it.

const columns = {
  title: input('标题', { required: true }),
  addressee: users('收件人'),
  addressee_type: select('发送类型', ['教工', '学生']),
  is_receipt: select('是否需要回执', ['需要', '不需要']),
  file_url: pictures('附件'),
  notice_content: note('通知内容'),
  send_status: select('发送状态', ['未发送', '已发送']),
  send_automatic: yesOrNo('自动发送'),
  proc_state: text('审核状态'),
  c_user: input('发件人'),
  create_user: user('发件人'),
  dept_number: input('部门编号'),
  create_time: datetime('发布时间'),
  handle_user: text('当前处理人'),
  handle_record: note('处理记录'),
}

const family = { service: 'srv_oa_pubinfo_notice_send', columns }

export const noticeSendList = processList({
  ...family,
  title: '通知发送',
  filters: [
    'title',
    'addressee_type',
    'send_automatic',
    'c_user',
    'create_user',
    'dept_number',
    'create_time',
    'is_receipt',
    'send_status',
  ],
  actions: { reset },
  detail: 'noticeSendDetail',
  card: { head: 'title', second: [undefined, 'send_status'] },
})

export const noticeSendAdd = processAdd({
  ...family,
  title: '通知发送申请',
  process: 'proc-oa-pubinfo-notice-send',
  fields: [
    ['proc_state', unsent],
    'addressee',
    'title',
    'is_receipt',
    'file_url',
    ['notice_content', unsent],
    'send_status',
    'addressee_type',
    'send_automatic',
  ],
})

export const noticeSendDetail = processDetail({
  ...family,
  title: '通知发送详情',
  fields: [
    'addressee',
    'title',
    'is_receipt',
    'proc_state',
    'file_url',
    'notice_content',
    'send_status',
    'addressee_type',
    'send_automatic',
    'c_user',
    'dept_number',
    'handle_user',
    'handle_record',
  ],
  approval: processAndRecord,
})
