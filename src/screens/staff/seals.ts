import {
  after,
  datetime,
  dictionarySelect,
  finder,
  hidden,
  input,
  named,
  pictures,
  processAdd,
  processAndRecord,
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
} from '../../runtime'

// The use of an official seal. Its approvers sign by hand, except at Tavro.

const categories = ['常规类', '证明类文件', '发文类', '对外报送类', '特殊类文件']

const columns = {
  apply_name: input('申请用章资料名称'),
  file_no: pictures('图片'),
  seal_id: finder('申请公章名称', recordsOf('srv_oa_sealmgmt_seal_info', 'id', 'seal_name'), { star: true }),
  seal_name: input('申请公章名称'),
  apply_category: select('用章类型', categories, {
    required: true,
    messages: { required: ' 用章类型: 必须选择' },
  }),
  seal_count: input('用章份数', { required: true, maxlength: 11 }, { inputType: 'number' }),
  apply_reason: textarea('申请原因', { required: true, messages: { required: ' 申请原因: 必须输入' } }),
  using_user: user('使用人姓名', { star: true }),
  user_disp: input('使用人姓名'),
  // Despite its name, this column holds the department's name.
  using_dept_id: input('使用部门名称', { required: true }),
  using_user_category: dictionarySelect('使用人类型', 'userType'),
  using_time: datetime('预计使用时间', { required: true }),
  dept_name: input('部门名称'),
  dept_number: input('部门编号'),
  dept_class: input('部门类别'),
  create_user: text('创建者'),
}

const family = { service: 'srv_oa_sealmgmt_seal_apply', columns, process: 'proc-oa-sealmgmt-seal-apply' }

const purpose = ['apply_category', 'seal_count', 'apply_reason'] as const
const use = ['using_dept_id', 'using_user_category', 'using_time'] as const

export const sealApplyList = processList({
  ...family,
  title: '用章申请',
  add: 'sealApplyAdd',
  detail: 'sealApplyDetail',
  update: 'sealApplyUpdate',
  filters: [
    ['seal_id', hidden],
    'seal_name',
    'apply_category',
    ['using_user', hidden],
    'using_dept_id',
    'using_user_category',
  ],
  card: {
    head: 'seal_name',
    second: ['apply_reason'],
    foot: [after('申请人:', 'user_disp'), after('申请时间:', 'using_time')],
  },
})

export const sealApplyAdd = processAdd({
  ...family,
  title: '用章申请新增',
  fields: ['apply_name', 'file_no', 'seal_id', ...purpose, 'using_user', ...use],
  prefill: {
    using_user: ({ user }) => user,
    using_dept_id: ({ user }) => user.dept_name,
    using_user_category: ({ user }) => user.user_type,
  },
})

export const sealApplyDetail = processDetail({
  ...family,
  title: '用章申请详情',
  update: 'sealApplyUpdate',
  fields: ['file_no', 'apply_name', 'seal_name', ...purpose, 'user_disp', ...use, 'create_user'],
  approvalPage: 'SealApplyApprovalPage',
  approval: (scope) => ({ ...processAndRecord(scope), important_check_sign: true }),
})

export const sealApplyUpdate = processUpdate({
  ...family,
  title: '用章申请编辑',
  fields: [
    ['dept_name', readonly],
    ['dept_number', readonly],
    ['dept_class', readonly],
    'file_no',
    'apply_name',
    ['seal_id', named('seal_name')],
    ['seal_name', hidden],
    ...purpose,
    ['using_user', named('user_disp')],
    ['user_disp', hidden],
    ...use,
    'create_user',
  ],
  isSentById: true,
  actions: { procInfoLink },
})
