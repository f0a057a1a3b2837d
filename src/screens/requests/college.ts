import { yuanPattern } from '../../backend/money'
import {
  after,
  allOf,
  datetime,
  input,
  processAdd,
  processAndRecord,
  processDetail,
  processList,
  select,
  text,
  textarea,
  user,
} from '../../runtime'

// College requests. They have their own process, and the form has the fields of a borrowing.

const borrowing = {
  borrow_user: user('借款人'),
  borrow_dept: input('借款人部门'),
  borrow_time: datetime('借款时间'),
  borrow_type: select('借款类型', ['出差', '活动举办', '科研项目', '接待', '其他']),
  borrow_reason: textarea('借款事由'),
  borrow_amount: input('借款金额', { required: true, pattern: yuanPattern }, { inputType: 'number' }),
}

const columns = {
  ...borrowing,
  consult_type: input('请示申请类别'),
  user_disp: text(),
  proc_state: text('审核状态'),
}
const college = { service: 'srv_oa_college_consult_request_info', columns }

export const collegeRequestInfoList = processList({
  ...college,
  title: '学院请示',
  detail: 'collegeRequestInfoDetail',
  filters: ['consult_type'],
  card: {
    head: 'borrow_reason',
    second: [after('借款金额:', 'borrow_amount'), 'consult_type'],
    foot: [after('请示人:', 'user_disp'), after('请示时间:', 'create_time')],
  },
})

export const collegeRequestInfoAdd = processAdd({
  ...college,
  title: '学院请示新增',
  process: 'proc-oa-college-consult-request-info',
  fields: allOf(borrowing),
  actions: {
    apply: {
      permissionService: 'srv_fin_borrow_money_add', // college requests have no permission of their own
      // The list shows and filters `consult_type`. It gets the type of the borrowing, so that the user enters it once.
      executor: { values: ({ record }) => ({ consult_type: record.borrow_type }) },
    },
  },
})

export const collegeRequestInfoDetail = processDetail({
  ...college,
  title: '学院请示详情',
  key: 'id',
  fields: [...allOf(borrowing), 'proc_state'],
  approvalPage: 'ApprovalCollegeRequestInfoPage',
  approval: processAndRecord,
})
