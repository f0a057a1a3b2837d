import { hidden, input, plain, plainAdd, plainList, select, text, textarea, user } from '../../runtime'

// Advice boxes: each collects the advices on one topic, and belongs to a department.

const columns = {
  advice_box_no: input('意见箱编号'),
  advice_box_name: input('意见箱名称', { required: true, maxlength: 50 }),
  mgmt_dept_no: input('管理部门', { required: true, maxlength: 50 }),
  mgmt_user: user('负责人', { star: true }),
  status: select('开放状态', ['正常', '不可用']),
  description: textarea('意见箱说明', { required: true }),
  remark: textarea('备注'),
  advicecount: input('意见数', undefined, { inputType: 'number' }),
  dept_name: text('管理部门'),
}

const family = { service: 'srv_oa_pubinfo_advice_box_info', columns }

export const adviceBoxList = plainList({
  ...family,
  title: '意见箱',
  detail: 'adviceApplyQueryList',
  filters: ['advicecount', 'advice_box_no', 'advice_box_name', 'status'],
  card: {
    picture: '/assets/img/icon_advance.png',
    head: 'advice_box_name',
    badge: plain('advicecount'),
    second: ['dept_name', 'status'],
  },
})

export const adviceBoxAdd = plainAdd({
  ...family,
  title: '意见箱',
  fields: ['advice_box_name', 'mgmt_dept_no', 'mgmt_user', ['status', hidden], 'description', 'remark'],
  completeTip: '添加成功!',
  prefill: { mgmt_user: ({ user }) => user, mgmt_dept_no: ({ user }) => user.dept_name, status: '正常' },
})
