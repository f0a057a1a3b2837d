import {
  after,
  allOf,
  datetime,
  input,
  pictures,
  processAdd,
  processDetail,
  processList,
  processUpdate,
  select,
  text,
  textarea,
  user,
  yesOrNo,
} from '../../runtime'

// Market stalls: a person or an organisation asks for a place on campus to offer something.

/** The fields that the applicant fills in. Every screen has them in this order. */
const application = {
  apply_type: select('申请类型', ['个人', '组织'], { required: true }),
  applicant: user('申请人', { star: true }),
  apply_dept: input('申请组织', { required: true, maxlength: 50 }),
  stall_location: input('摊位位置', { required: true, maxlength: 200 }),
  begin_time: datetime('开始时间', undefined, { star: true }),
  end_time: datetime('结束时间', undefined, { star: true, notBefore: 'begin_time' }),
  noise_effect: yesOrNo('音响噪声', { required: true }),
  traffic_block: yesOrNo('妨碍交通', { required: true }),
  stall_reason: textarea('事由', { required: true }),
  business_scope: textarea('经营项目'),
}

const columns = {
  apply_name: text('申请名称'),
  apply_no: text('申请编号'),
  ...application,
  stall_img_url: pictures('位置图片'),
  file_no: pictures('申请附件'),
  create_time: text('申请时间'),
  proc_state: text('审批状态'),
}

const family = {
  service: 'srv_oa_publicity_market_stall_apply',
  columns,
  process: 'proc-oa-publicity-market-stall-apply',
}

export const marketstallInfoList = processList({
  ...family,
  title: '摆摊信息',
  add: 'marketstallInfoAdd',
  detail: 'marketstallInfoDetail',
  filters: ['apply_type', 'applicant', 'apply_dept', 'stall_location', 'noise_effect', 'traffic_block'],
  card: {
    head: 'apply_name',
    second: ['stall_reason'],
    foot: [
      ({ apply_type, applicant, apply_dept }) =>
        (apply_type === '个人' ? ['申请人', applicant] : ['申请组织', apply_dept]).join(':'),
      after('申请时间：', 'create_time'),
    ],
  },
})

export const marketstallInfoAdd = processAdd({
  ...family,
  title: '摆摊新增',
  fields: [...allOf(application), ['stall_img_url', { label: '图片' }], 'file_no'],
  prefill: { applicant: ({ user }) => user, apply_dept: ({ user }) => user.dept_name },
})

export const marketstallInfoDetail = processDetail({
  ...family,
  title: '摆摊信息详情',
  update: 'marketstallInfoUpdate',
  fields: [
    'apply_name',
    'apply_no',
    ...allOf(application),
    'stall_img_url',
    'file_no',
    'create_time',
    'proc_state',
  ],
})

export const marketstallInfoUpdate = processUpdate({
  ...family,
  title: '摆摊编辑',
  fields: [...allOf(application), 'stall_img_url', 'file_no'],
  actions: {
    updated: {
      executor: {
        // The server returns the applicant's name in this column, but expects the user number.
        values: ({ ctrl }) => ({ applicant: ctrl.field('applicant').getObjectValue()?.user_number }),
      },
    },
  },
})
