import { isSameText, oneOf } from '../../backend/records'
import {
  after,
  allOf,
  cut,
  datetime,
  input,
  processAdd,
  processDetail,
  processList,
  processUpdate,
  procInfoLink,
  readonly,
  recordsOf,
  select,
  text,
  textarea,
  user,
  yesOrNo,
} from '../../runtime'
import type { FieldOf, LoaderInfo, Mark } from '../../runtime'

// Business trips: the travellers, the destination, the means of transport and the advance payment.

const required = { required: true }

/** The middle of every form and of the detail. */
const trip = {
  applicant_dept: input('申请人部门'),
  together_action: user('同行人', { isOptional: true }),
  trip_begin_time: datetime('出差起始时间', undefined, { star: true }),
  trip_end_time: datetime('出差结束时间', undefined, { star: true, notBefore: 'trip_begin_time' }),
  trip_area: input('出差目的地', required),
  passing_place: input('途经地点'),
  trip_cause: textarea('出差事由', required),
  trip_transprot: select('交通工具', ['火车', '长途汽车', '飞机', '轮船', '其他'], required),
}

const columns = {
  apply_no: input('申请编号'),
  trip_range: select('出差范围', ['国内出差', '国外出差', '港澳台地区出差'], required),
  create_time: datetime('申请时间'),
  trip_users: user('出差人员'),
  ...trip,
  other_transprot: input('其他交通工具'),
  prepaid_flag: yesOrNo('是否预支费用', required),
  prepaid_amount: input('预支金额', undefined, { inputType: 'number' }),
  // Read-only on the edit form too: a typing mistake would separate the application from its process.
  biz_no: text('业务编号'),
  proc_instance_no: text('流程编号'),
}

/** The end of every form and of the detail. */
const means = [
  ['other_transprot', { onlyIf: ({ record }) => record.trip_transprot === '其他' }],
  'prepaid_flag',
  ['prepaid_amount', { onlyIf: ({ record }) => record.prepaid_flag !== '否' }],
] satisfies FieldOf<keyof typeof columns>[]

const family = { service: 'srv_oa_business_trip', columns, process: 'proc-oa-business-trip' }

export const businessTripInfoList = processList({
  ...family,
  title: '出差申请信息',
  add: 'businessTripInfoAdd',
  detail: 'businessTripInfoDetail',
  update: 'businessTripInfoUpdate',
  filters: [
    'trip_range',
    'create_time',
    'trip_users',
    'applicant_dept',
    'together_action',
    'trip_area',
    'passing_place',
    'trip_transprot',
  ],
  card: {
    head: after('出差目的地:', 'trip_area'),
    second: ['trip_cause', 'trip_range'],
    foot: ['applicant_dept', after('起始时间:', cut('trip_begin_time', 16))],
  },
})

export const businessTripInfoAdd = processAdd({
  ...family,
  title: '出差申请新增',
  fields: ['trip_range', 'trip_users', ...allOf(trip), ...means],
  prefill: { trip_users: ({ user }) => user, applicant_dept: ({ user }) => user.dept_name },
})

/** Reads the names of the travellers, because an application stores only their numbers. */
const travellers: LoaderInfo = {
  ...recordsOf('srv_user_disp', 'user_number', 'user_disp'),
  conditionList: [
    ({ record: { trip_users, together_action } }) =>
      oneOf('user_number', [trip_users, together_action].filter(Boolean).join(',')),
  ],
  afterRecord: true,
}
const byName: Mark<never> = {
  display: ({ ctrl, value }) =>
    ctrl.lookups.travellers?.find(({ user_number }) => isSameText(user_number, value))?.user_disp ?? value,
}
const storedTrip = allOf(trip).map((name) => (name === 'together_action' ? ([name, byName] as const) : name))

export const businessTripInfoDetail = processDetail({
  ...family,
  title: '出差申请信息详情',
  update: 'businessTripInfoUpdate',
  lookups: { travellers },
  fields: [
    'apply_no',
    'trip_range',
    'create_time',
    ['trip_users', byName],
    ...storedTrip,
    ...means,
    'biz_no',
    'proc_instance_no',
  ],
})

export const businessTripInfoUpdate = processUpdate({
  ...family,
  title: '出差申请编辑',
  lookups: { travellers },
  fields: [
    ['apply_no', readonly],
    'trip_range',
    ['create_time', readonly],
    ['trip_users', byName],
    ...storedTrip,
    ...means,
    'biz_no',
    'proc_instance_no',
  ],
  isSentById: true,
  actions: { procInfoLink },
})
