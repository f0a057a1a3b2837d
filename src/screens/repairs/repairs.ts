import { phone } from '../../campus/people/phone'
import {
  after,
  cut,
  hidden,
  input,
  named,
  note,
  pictures,
  processAdd,
  processDetail,
  processList,
  processUpdate,
  select,
  text,
  textarea,
  unsent,
  user,
} from '../../runtime'

// Online repair requests: a user reports a fault and its place, and handlers process the request.

const columns = {
  repair_type: select('报修类型', ['物业报修', '基础设施报修', '办公设备报修', '通信网络报修', '其他'], {
    required: true,
  }),
  repair_location: input('报修位置', { required: true, maxlength: 100 }),
  contact_name: user('联系人姓名', { star: true }),
  user_disp: input('联系人姓名'),
  contact_phone: input('联系人电话', { required: true, pattern: phone }, { inputType: 'tel' }),
  img_url: pictures('故障照片'),
  fault_desc: textarea('故障描述'),
  remark: textarea('备注'),
  proc_state: text('报修状态'),
  handle_user: note('当前处理人'),
  handle_record: note('处理记录'),
}

const family = {
  service: 'srv_oa_repair_srv_repair_apply',
  columns,
  process: 'proc-oa-repair-proc-repair-apply',
}

const place = ['repair_type', 'repair_location', 'contact_name'] as const
const fault = ['contact_phone', 'img_url', 'fault_desc'] as const

export const repairApplyList = processList({
  ...family,
  title: '在线报修',
  add: 'repairApplyAdd',
  detail: 'repairApplyDetail',
  filters: ['repair_type', 'user_disp', 'contact_phone', 'fault_desc'],
  card: {
    head: cut('fault_desc', 20),
    second: [cut('repair_location', 20), after('类型:', 'repair_type')],
    foot: [after('报修人 :', 'user_disp'), after('联系电话: ', 'contact_phone')],
  },
})

export const repairApplyAdd = processAdd({
  ...family,
  title: '报修新增',
  fields: [...place, ...fault, 'remark'],
  prefill: { contact_name: ({ user }) => user }, // most people report for themselves
})

export const repairApplyDetail = processDetail({
  ...family,
  title: '报修详情',
  update: 'repairApplyUpdate',
  fields: [...place, 'user_disp', ...fault, 'proc_state', 'remark', 'handle_user', 'handle_record'],
})

export const repairApplyUpdate = processUpdate({
  ...family,
  title: '报修申请编辑',
  fields: [
    'repair_type',
    'repair_location',
    ['contact_name', named('user_disp')],
    ['user_disp', hidden, unsent], // only the number is stored; the server adds the name
    ...fault,
    'proc_state',
    'remark',
  ],
})
