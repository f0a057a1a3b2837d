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
  processDetail,
  processList,
  processUpdate,
  readonly,
  recordsOf,
  select,
  text,
  textarea,
  user,
} from '../../runtime'

// A student's leave. The form is prefilled with the student's data, so that only the time and the reason are missing.

const service = 'srv_stu_daily_student_leave'

const columns = {
  uid: finder('学生姓名', recordsOf('srv_stu_student_info_basic', 'uid', 'person_name'), { star: true }),
  // Despite their names, `student_name` holds the user number, and `headmaster_uid` and `staff_id` hold names.
  student_name: text('申请人'),
  headmaster_uid: input('班主任'),
  staff_id: input('辅导员'),
  person_name: input('学生姓名'),
  gender: text('性别'),
  student_no: input('学号'),
  dept_name: input('系名称'),
  major_name: input('专业名称'),
  class_name: input('行政班名称'),
  home_phone: input('家庭电话', { required: true }, { inputType: 'tel' }),
  mobile_phone: input('手机号码', undefined, { inputType: 'tel' }),
  leave_type: select('请假类型', ['事假', '病假'], { required: true }),
  morning_evening_self_study: select('是否含早晚自习', ['是', '早自习', '晚自习'], undefined, {
    isOptional: true,
  }),
  effects_class_hour: input('影响课时'), // a number, or lessons such as "1，2"
  leave_start_date: datetime('请假开始时间', { required: true }),
  leave_end_date: datetime('请假结束时间', { required: true }, { notBefore: 'leave_start_date' }),
  leave_days: input('请假天数', undefined, { inputType: 'number' }),
  leave_reason: textarea('请假原因', { required: true }, { isPlain: true }),
  file_no: pictures('附件'),
  sick_leave_date: datetime('销假时间', undefined, { isOptional: true }),
  remark: input('备注'),
  create_user: user('创建者'),
  create_time: datetime('提交时间'),
}

const family = { service, columns, process: 'proc-stu-daily-student-leave' }

const studies = ['student_no', 'dept_name', 'major_name', 'class_name'] as const
const leave = [
  'staff_id',
  'home_phone',
  'mobile_phone',
  'leave_type',
  'morning_evening_self_study',
  'effects_class_hour',
  'leave_start_date',
  'leave_end_date',
  'leave_days',
] as const

export const dailyStudentLeaveList = processList({
  ...family,
  title: '学生请假',
  add: 'dailyStudentLeaveAdd',
  detail: 'dailyStudentLeaveDetail',
  tabs: {
    all: { label: '全部', proc_data_type: 'myall' },
    mine: { label: '我的申请', proc_data_type: 'mine' },
    toApprovedByMe: { label: '待我审核', proc_data_type: 'wait' },
    approvedByMe: { label: '我已审核', proc_data_type: 'processed' },
  },
  filters: [
    'person_name',
    ...studies,
    'effects_class_hour',
    ...fromTo('leave_start_date', 'leave_end_date'),
    'create_user',
    'create_time',
  ],
  card: {
    head: cut('leave_type', 20),
    second: [cut('leave_reason', 20)],
    foot: [after('申请人:', 'student_name'), after('开始时间:', cut('leave_start_date', 16))],
  },
  noItems: '没有数据',
  startTab: 'all',
  actions: { add: { permissionService: `${service}_add` } },
})

export const dailyStudentLeaveAdd = processAdd({
  ...family,
  title: '学生请假新增',
  fields: [
    ['uid', hidden],
    'student_name',
    'gender',
    ...studies.map((name) => [name, readonly] as const),
    'headmaster_uid',
    ...leave,
    'leave_reason',
    'file_no',
    'remark',
  ],
  prefill: {
    uid: ({ user }) => user.uid,
    student_name: ({ user }) => user.user_number,
    student_no: ({ student }) => student.student_no,
    gender: ({ student }) => student.gender,
    dept_name: ({ student }) => student.dept_name,
    major_name: ({ student }) => student.major_name,
    class_name: ({ student }) => student.class_name,
    headmaster_uid: ({ student }) => student.headmaster_name,
    staff_id: ({ student }) => student.counselor_name,
    home_phone: ({ student }) => student.home_phone,
    mobile_phone: ({ user }) => user.mobile,
  },
})

export const dailyStudentLeaveDetail = processDetail({
  ...family,
  title: '学生请假详情',
  update: 'dailyStudentLeaveUpdate',
  fields: ['person_name', ...studies, ...leave, 'leave_reason', 'file_no', 'remark'],
})

export const dailyStudentLeaveUpdate = processUpdate({
  ...family,
  title: '学生请假编辑',
  fields: [
    ...(['person_name', ...studies] as const).map((name) => [name, readonly] as const),
    ...leave,
    'leave_reason',
    'file_no',
    'sick_leave_date',
    'remark',
    ['create_user', readonly],
    ['create_time', readonly],
  ],
  isSentById: true,
})
