import type { Row } from '../../backend/records'
import {
  after,
  finder,
  input,
  note,
  pictures,
  plain,
  processAdd,
  processAndRecord,
  processDetail,
  processList,
  recordsOf,
  select,
  text,
  textarea,
} from '../../runtime'

// Advices: suggestions and reports that users submit to an advice box.

const columns = {
  box_id: finder('意见箱', recordsOf('srv_oa_pubinfo_advice_box_info', 'advice_box_no', 'advice_box_name')),
  advice_box_name: input('意见箱名称'),
  apply_no: input('意见编号'),
  apply_name: input('意见名称', { required: true, maxlength: 50 }),
  content: textarea('意见内容', { required: true }),
  status: select('处理状态', ['待受理', '处理中', '已完成']),
  file_no: pictures('意见附件'),
  img_url: pictures('意见图片'),
  create_user: text('创建者'),
  create_time: text('创建时间'),
  proc_state: text('审批状态'),
  remark: note('备注'),
}

const family = { service: 'srv_oa_pubinfo_advice_apply', columns }

export const adviceApplyQueryList = processList({
  ...family,
  title: '意见',
  add: 'adviceApplyQueryAdd',
  addWith: ({ params }) => ({ box_id: params.advice_box_no, advice_box_name: params.advice_box_name }),
  detail: 'adviceApplyQueryDetail',
  filters: ['box_id', 'advice_box_name', 'apply_no', 'apply_name', 'status'],
  prefill: { box_id: ({ params }) => params }, // opened from a box, it shows that box's advices
  card: {
    head: 'apply_name',
    badge: plain('proc_state'),
    second: ['advice_box_name'],
    foot: [after('创建人:', 'create_user'), after('创建时间:', 'create_time')],
  },
})

export const adviceApplyQueryAdd = processAdd({
  ...family,
  title: '意见新增',
  process: 'proc-oa-pubinfo-advice-apply',
  // Nobody would read an advice without a box.
  fields: [['box_id', { rules: { required: true } }], 'apply_name', 'content', 'file_no', 'img_url'],
  apply: '提交',
  prefill: { box_id: ({ params }) => boxFor(params) },
})

export const adviceApplyQueryDetail = processDetail({
  ...family,
  title: '意见',
  fields: [
    'advice_box_name',
    'apply_name',
    'content',
    'create_time',
    'proc_state',
    'create_user',
    'file_no',
    'img_url',
    'remark',
  ],
  approval: processAndRecord,
})

/** Returns the advice box. New students open the form from the fee screen, which has no box, so theirs is fixed. */
function boxFor({ adviceType, box_id, advice_box_name }: Row): Row {
  return adviceType === 'welcome'
    ? { advice_box_no: 'YJX201807230002', advice_box_name: '线上迎新' }
    : { advice_box_no: box_id, advice_box_name }
}
