import {
  after,
  datetime,
  departments,
  input,
  note,
  processAdd,
  processDetail,
  processList,
  reset,
  select,
  text,
  textarea,
  unsent,
  user,
} from '../../runtime'
import { amountRule, yuan } from './applications'

// Money that a user borrows in advance. A later expense report can refer to it.

const columns = {
  borrow_no: text('借款单编号'),
  borrow_user: user('借款人'),
  user_disp: input('借款人'),
  borrow_dept: input('借款人部门'),
  dept_name: text('借款人部门'),
  borrow_time: datetime('借款时间'),
  borrow_type: select('借款类型', ['出差', '活动举办', '科研项目', '接待', '其他']),
  borrow_reason: textarea('借款事由'),
  borrow_amount: yuan('借款金额', amountRule),
  proc_state: text('审核状态'),
  handle_user: text('当前处理人'),
  handle_record: note('处理记录'),
  remark: textarea('备注'),
}
const family = { service: 'srv_fin_borrow_money', columns }

export const borrowMoneyList = processList({
  ...family,
  title: '借款',
  add: 'borrowMoneyAdd',
  detail: 'borrowMoneyDetail',
  filters: ['user_disp', 'borrow_type', 'borrow_amount'],
  actions: { reset },
  card: {
    head: (row) => `${row.borrow_user}的借款申请`,
    second: ['borrow_type', after('借款金额:', 'borrow_amount')],
    foot: [after('借款人:', 'user_disp'), after('借款时间:', 'create_time')],
  },
})

export const borrowMoneyAdd = processAdd({
  ...family,
  title: '借款新增',
  process: 'proc-fin-borrow-money',
  fields: [
    'borrow_user',
    'borrow_dept',
    'borrow_time',
    'borrow_type',
    'borrow_reason',
    'borrow_amount',
    // Only the workflow writes these two.
    ['handle_user', unsent],
    ['handle_record', unsent],
    'remark',
  ],
  prefill: { borrow_user: ({ user }) => user, borrow_dept: ({ user }) => user.dept_name },
  lookups: { borrow_dept: departments },
})

export const borrowMoneyDetail = processDetail({
  ...family,
  title: '借款详情',
  fields: [
    'borrow_no',
    'user_disp',
    'dept_name',
    'borrow_type',
    'borrow_time',
    'borrow_reason',
    'borrow_amount',
    'proc_state',
    'handle_user',
    'handle_record',
    'remark',
  ],
})
