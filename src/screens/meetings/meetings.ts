import { findStored } from '../../backend/finding'
import { eq, reading, type Row } from '../../backend/records'
import { NewDate } from '../../backend/times'
import {
  after,
  cut,
  datetime,
  finder,
  fromTo,
  hidden,
  input,
  pictures,
  processAdd,
  processAndRecord,
  processDetail,
  processList,
  recordsOf,
  select,
  text,
  textarea,
  user,
  users,
  yesOrNo,
  type DeclaredScreen,
} from '../../runtime'

// Meetings. A user applies for one, and announces it to the participants after its approval.

const service = 'srv_oa_meeting_meeting_apply'

const columns = {
  number: input('会议编号'),
  name: input('会议名称', { required: true, maxlength: 50 }),
  location_type: select('会议地点类型', ['校内会议室', '其他地点'], { required: true }),
  location: input('会议地点', { required: true, maxlength: 100 }),
  meeting_room_id: finder(
    '会议室名称',
    {
      ...recordsOf('srv_oa_meeting_meeting_room_use', 'room_id', 'room_name'),
      conditionList: [() => eq('use_date', NewDate(4))], // each room has one row a day
    },
    { isOptional: true, fieldsMap4Finder: { room_name: 'room_name' } },
  ),
  room_name: input('会议室名称'),
  begin_time: datetime('开始时间'),
  end_time: datetime('结束时间', undefined, { notBefore: 'begin_time' }),
  convener: user('会议召集人'),
  convener_name: text('会议召集人'),
  resume: input('会议摘要'),
  recorder: user('会议纪要人', { isOptional: true }),
  recorder_name: text('会议纪要人'),
  requirement: input('会议要求'),
  send_to_count: input('参会人数', undefined, { inputType: 'number' }),
  title: textarea('会议主题'),
  addressee: users('参与人'),
  copy_to: users('抄送'),
  reports_to: users('报送'),
  addressee_outside: input('外部参会人员'),
  read_record: yesOrNo('已读回执'),
  receipt_record: yesOrNo('签收回执'),
  sys_notice: yesOrNo('系统消息通知'),
  sms_notice: yesOrNo('短信通知'),
  email_notice: yesOrNo('邮件通知'),
  file_no: pictures('会议图片'),
  proc_state: text('审核状态'),
  send_status: text('发送状态'),
}

const family = { service, columns }

const place = ['number', 'name', 'location_type', 'location'] as const
const guests = ['addressee', 'copy_to', 'reports_to', 'addressee_outside'] as const
const notices = ['read_record', 'receipt_record', 'sys_notice', 'sms_notice', 'email_notice'] as const

export const meetingApplyList = processList({
  ...family,
  title: '会议管理',
  detail: 'meetingApplyDetail',
  filters: ['name', 'room_name', ...fromTo('begin_time', 'end_time'), 'convener', 'recorder'],
  card: {
    head: 'name',
    second: [({ location_type, room_name }) => [location_type, room_name].join(':'), 'send_status'],
    foot: [after('发布人:', 'convener_name'), cut('begin_time', 16)],
  },
})

export const meetingApplyAdd = processAdd({
  ...family,
  title: '会议管理新增',
  process: 'proc-oa-meeting-meeting-apply',
  fields: [
    ...place,
    'meeting_room_id',
    ['room_name', hidden],
    'begin_time',
    'end_time',
    'convener',
    'resume',
    'recorder',
    'requirement',
    'send_to_count',
    'title',
    ...guests,
    ...notices,
    'file_no',
  ],
  prefill: { convener: ({ user }) => user },
})

export const meetingApplyDetail = processDetail({
  ...family,
  title: '会议管理详情',
  fields: [
    ...guests,
    ...place,
    'room_name',
    'begin_time',
    'end_time',
    'convener_name',
    'resume',
    'recorder_name',
    'requirement',
    'send_to_count',
    'title',
    'proc_state',
    'send_status',
    ...notices,
    'file_no',
  ],
  approval: processAndRecord,
  actions: {
    send: {
      label: '发送',
      place: 'button',
      permissionService: `${service}_add`,
      hidden: ({ params, record }) => !canSend(params, record),
      // The applicant and the last approver both have this button, so the other one may already have used it.
      check: async ({ ctrl, params }) => {
        if (typeof (await findSent(ctrl, params)) !== 'object') return undefined
        void ctrl.refreshPage()
        return '会议通知已发送'
      },
      confirm: '是否确认提交?',
      completeTip: '添加成功!',
      executor: {
        service,
        queryMethod: 'commonAdd',
        infoType: 'meeting',
        enableExpr: ({ params }) => !!params.id,
        values: ({ params }) => ({ id: params.id }),
        // A second announcement would notify everybody again, by text message too.
        once: ({ ctrl, params }) => ({
          what: `announcement of meeting ${params.id}`,
          find: () => findSent(ctrl, params),
        }),
      },
      postActions: ['toDetail'],
    },
    toDetail: {
      link: {
        url: 'meetingApplyDetail',
        paramsMap: ({ params, record }) => {
          const { id, proc_instance_no, proc_state, send_status } = params
          return { id, proc_instance_no, proc_state, send_status, biz_no: record.biz_no }
        },
      },
    },
  },
})

const findSent = ({ api }: DeclaredScreen, { id }: Row) =>
  findStored(
    api,
    reading(service, [eq('id', id)]),
    ([meeting]) => meeting && meeting.send_status === '已发送',
  )

/**
 * Returns whether the meeting can be announced. This is done once, after its approval. The opener's row lets the button
 * show before the record is read. If either of the two says "已发送", the button is hidden.
 */
export function canSend(opened: Row, loaded: Row): boolean {
  const complete = [opened, loaded].filter(({ proc_state }) => proc_state === '完成')
  return complete.length > 0 && complete.every(({ send_status }) => send_status !== '已发送')
}
