import { desc, eq } from '../../backend/records'
import {
  after,
  finder,
  hidden,
  input,
  named,
  processAdd,
  processAndRecord,
  processDetail,
  processList,
  processUpdate,
  readonly,
  recordsOf,
  reset,
  select,
  user,
  type LoaderInfo,
  type Mark,
} from '../../runtime'
import { sumvalue, yuan } from './applications'
import { newInvoices, storedInvoices } from './invoices'

// Expense reports: a user claims money back for invoices, optionally for a business trip or against borrowed money.

/** Reads the applicant's own records, newest first: the picker lists only fifteen, and shows only their numbers. */
const ownRecords = (service: string, number: string, ...people: string[]): LoaderInfo => ({
  ...recordsOf(service, number),
  orders: [desc('create_time')],
  enableExpr: ({ record }) => !!record.operator_id,
  query: ({ record }) => ({
    relation_condition: { relation: 'OR', data: people.map((column) => eq(column, record.operator_id)) },
  }),
})

// Each picker stores a number, and has a text column of the same label that lists and details show.
const columns = {
  expense_no: input('报销单编号'),
  operator_id: user('申请人'),
  user_disp: input('申请人'),
  applicant_bank: input('申请人开户银行'),
  applicant_bank_id: input('申请人开户银行卡号'),
  is_business_trip: select('报销类型', ['普通报销', '出差报销']),
  apply_no: finder(
    '出差编号',
    ownRecords('srv_oa_business_trip', 'apply_no', 'trip_users', 'together_action'),
  ),
  a_no: input('出差编号'),
  is_borrow_money: select('是否有借款', ['有', '没有']),
  borrow_money_no: finder('借款编号', ownRecords('srv_fin_borrow_money', 'borrow_no', 'borrow_user')),
  borrow_no: input('借款编号'),
  expense_project_name: input('费用项目名称'),
  expense_project_no: finder(
    '费用项目名称',
    recordsOf('srv_fin_expense_project', 'project_no', 'project_name'),
    { isOptional: true },
  ),
  dept_name: input('费用部门名称'),
  expense_dept_name: input('费用部门名称'),
  loan_amount: yuan('借款金额'),
  repayment_amount: yuan('还款金额'),
  expense_amount: yuan('报销金额'),
}
const family = { service: 'srv_fin_expense_report', columns }
const process = 'proc-fin-expense-report'

const texts = [
  'expense_no',
  'user_disp',
  'applicant_bank',
  'applicant_bank_id',
  'is_business_trip',
  'a_no',
  'is_borrow_money',
  'borrow_no',
  'expense_project_name',
  'dept_name',
  'loan_amount',
  'repayment_amount',
  'expense_amount',
] as const

type Choice = Mark<keyof typeof columns>
const ofTrip: Choice = { onlyIf: ({ record }) => record.is_business_trip === '出差报销' }
const ofBorrowing: Choice = { onlyIf: ({ record }) => record.is_borrow_money === '有' }

export const expenseReportList = processList({
  ...family,
  title: '费用报销',
  add: 'expenseReportAdd',
  detail: 'expenseReportDetail',
  filters: texts,
  actions: { reset },
  card: {
    head: (row) => row.expense_project_name || row.expense_no, // a report needs no project
    second: ['dept_name', after('报销金额:', 'expense_amount')],
  },
})

export const expenseReportAdd = processAdd({
  ...family,
  title: '费用报销新增',
  process,
  fields: [
    'operator_id',
    'expense_dept_name',
    'applicant_bank',
    'applicant_bank_id',
    'is_business_trip',
    ['apply_no', ofTrip],
    'is_borrow_money',
    ['borrow_money_no', ofBorrowing],
    'expense_project_no',
    ['expense_amount', { computed: sumvalue('amount') }],
  ],
  prefill: { operator_id: ({ user }) => user, expense_dept_name: ({ user }) => user.dept_name },
  lines: newInvoices,
  // The report needs a line now: if it is returned for correction, no lines can be added.
  actions: { apply: { check: ({ ctrl }) => (ctrl.lines?.length ? undefined : '请添加报销明细') } },
})

export const expenseReportDetail = processDetail({
  ...family,
  title: '费用报销详情',
  fields: texts,
  parts: storedInvoices,
  approval: processAndRecord,
  update: 'expenseReportUpdate',
})

export const expenseReportUpdate = processUpdate({
  ...family,
  columns: {
    ...columns,
    // A report stores the department's name in two columns. Lists and details show `dept_name`.
    expense_dept_name: finder('费用部门名称', recordsOf('deptService', 'dept_name')),
  },
  title: '费用报销编辑',
  process,
  key: 'id',
  fields: [
    ['expense_no', readonly],
    ['operator_id', named('user_disp')],
    ['user_disp', hidden],
    'applicant_bank',
    'applicant_bank_id',
    'is_business_trip',
    ['apply_no', named('a_no', 'apply_no'), ofTrip],
    ['a_no', ofTrip, hidden],
    'is_borrow_money',
    [
      'borrow_money_no',
      named('borrow_no'),
      { fieldsMap4Finder: { borrow_no: 'borrow_no', borrow_amount: 'loan_amount' } },
      ofBorrowing,
    ],
    ['borrow_no', ofBorrowing, hidden],
    ['expense_project_no', named('expense_project_name', 'project_name')],
    ['expense_project_name', hidden],
    ['expense_dept_name', named('dept_name')],
    ['dept_name', hidden],
    ['loan_amount', ofBorrowing],
    ['repayment_amount', ofBorrowing],
    'expense_amount',
  ],
  isSentById: true,
})
