import { desc } from '../../backend/records'
import {
  after,
  allOf,
  datetime,
  finder,
  hidden,
  input,
  named,
  note,
  pictures,
  processAdd,
  processAndRecord,
  processDetail,
  processList,
  processUpdate,
  recordsOf,
  select,
  textarea,
  users,
  yesOrNo,
} from '../../runtime'

// Minutes of meetings: who attended, who was absent, and what follows.

/** The fields of every screen except the list, in this order. */
const entry = {
  real_count: input('实际参会人数', { required: true, maxlength: 11 }, { inputType: 'number' }),
  real_list: users('实际参会人'),
  addressee_outside: input('外部参会人员', { required: true, maxlength: 1024 }),
  receipt_time: textarea('未到人员及原因描述'), // the column's name no longer fits its content
  status: select('纪要状态', ['草稿', '发布']),
  publish_time: datetime('纪要发布时间', undefined, { star: true }),
  doc_flag: yesOrNo('是否发文', { required: true }),
  task_flag: yesOrNo('是否跟踪任务', { required: true }),
  minutes: note('会议纪要'),
}

const columns = {
  meeting_id: finder(
    '会议名称',
    // Newest first: the picker lists only fifteen, and a weekly meeting always has the same name.
    { ...recordsOf('srv_oa_meeting_meeting_apply', 'id', 'name'), orders: [desc('create_time')] },
    { fieldsMap4Finder: { name: 'name' } },
  ),
  name: input('会议名称'),
  ...entry,
  file_no: pictures('图片'),
  remark: textarea('备注'),
  proc_state: input('审批状态'),
}

const family = {
  service: 'srv_oa_meeting_minutes_publish_apply',
  columns,
  process: 'proc-oa-meeting-minutes-publish-apply',
}

export const minutesPublishApplyList = processList({
  ...family,
  title: '会议纪要',
  detail: 'minutesPublishApplyDetail',
  filters: ['meeting_id', 'real_count', 'status', 'publish_time'],
  card: {
    head: 'name',
    second: ['real_count', 'status'],
    foot: [after('纪要发布时间: ', 'publish_time')],
  },
})

export const minutesPublishApplyAdd = processAdd({
  ...family,
  title: '会议纪要新增',
  fields: ['meeting_id', ['name', hidden], ...allOf(entry), 'file_no', 'remark'],
  apply: '提交',
})

export const minutesPublishApplyDetail = processDetail({
  ...family,
  title: '会议纪要详情',
  update: 'minutesPublishApplyUpdate',
  fields: ['name', ...allOf(entry), 'file_no', 'remark'],
  approval: processAndRecord,
})

export const minutesPublishApplyUpdate = processUpdate({
  ...family,
  title: '会议纪要编辑',
  fields: [
    ['meeting_id', named('name')],
    ['name', hidden],
    ...allOf(entry),
    ['file_no', { label: '会议纪要附件' }],
    'remark',
  ],
})
