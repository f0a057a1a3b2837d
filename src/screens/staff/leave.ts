import { waitForRead } from '../../backend/stage'
import {
  after,
  cut,
  datetime,
  hidden,
  input,
  pictures,
  processAdd,
  processDetail,
  processList,
  processUpdate,
  readonly,
  recordsOf,
  select,
  text,
  textarea,
} from '../../runtime'

// A teacher's leave. At its last step the approver records how much of it was really taken.

const leaveTypes = ['事假', '病假', '年休假', '调休', '外出公干', '产假', '婚假', '陪产假']
const leaveCancelStep = 5

const columns = {
  apply_name: input('申请名称'),
  applicant: input('申请人'),
  user_disp: text('申请人'),
  dept_name: text('部门名称'),
  leave_begin_time: datetime('请假开始时间', { required: true }),
  leave_end_time: datetime('请假结束时间', { required: true }, { notBefore: 'leave_begin_time' }),
  leave_days: input(
    '请假天数',
    { required: true, min: 0.1, messages: { min: '请假天数必须大于0' } },
    { inputType: 'number' },
  ),
  leave_type: select('请假类型', leaveTypes, { required: true }),
  leave_file_no: pictures('请假附件'),
  leave_cause: textarea('请假事由', { required: true }),
  remark: input('备注'),
  proc_state: text('审核状态'),
}

const family = { service: 'srv_hr_daily_leave_apply', columns, process: 'proc-hr-daily-leave-apply' }

/** The fields of the leave, the same on every screen. */
const leave = [
  'leave_begin_time',
  'leave_end_time',
  'leave_days',
  'leave_type',
  'leave_file_no',
  'leave_cause',
] as const

export const tchQingjiaInfoList = processList({
  ...family,
  title: '请假信息',
  add: 'tchQingjiaInfoAdd',
  detail: 'tchQingjiaInfoDetail',
  filters: [['applicant', { filter: { colName: 'user_disp' } }], 'leave_type'],
  card: {
    head: cut('apply_name', 20),
    second: [cut('leave_cause', 20), 'leave_type'],
    foot: [
      (row) => `申请人:${row.user_disp || row.applicant}`,
      after('开始时间:', cut('leave_begin_time', 16)),
    ],
  },
})

export const tchQingjiaInfoAdd = processAdd({
  ...family,
  title: '请假新增',
  fields: ['apply_name', ['applicant', readonly], ['dept_name', { label: '部门名称：' }], ...leave],
  lookups: { applicant: recordsOf('userService', 'user_number', 'user_disp') },
  prefill: {
    applicant: ({ user }) => user.user_number,
    apply_name: ({ user }) => user.real_name && `${user.real_name}的请假申请`,
    dept_name: ({ user }) => user.dept_name,
    leave_days: 0,
  },
})

export const tchQingjiaInfoDetail = processDetail({
  ...family,
  title: '请假信息详情',
  update: 'tchQingjiaInfoUpdate',
  fields: ['apply_name', 'user_disp', 'dept_name', ...leave, 'proc_state'],
  // The step must be known: if the last step is approved on the usual screen, the days really taken are not stored.
  approvalPage: async ({ ctrl: { app, procServ } }) => {
    if (procServ.isStepStale && !(await waitForRead(app.stage, procServ.learnStep()))) return undefined
    return Number(procServ.instanceInfo.step_no) === leaveCancelStep ? 'TeachApprovalPage' : 'ApprovalPage'
  },
})

export const tchQingjiaInfoUpdate = processUpdate({
  ...family,
  title: '请假编辑',
  key: 'id',
  fields: [['applicant', hidden], 'user_disp', 'apply_name', 'dept_name', ...leave, 'remark', 'proc_state'],
  isSentById: true,
})
