// Borrowing, expense reports with their invoices, and procurement with its lines.
import { day, menu, numbered, Refusal, userList, type Area, type Ask } from '../area'
import { isStaff } from '../owners'
import type { Row } from '../query'
import { numberOf } from './accounts'

const borrowings = [
  ['T1001', '信息中心', '出差', '赴北京参加教育信息化年会，预借差旅费。', 3000, '完成', -27],
  ['T1003', '教务处', '活动举办', '青年教师教学竞赛的场地布置和奖品。', 1850.5, '部门审核', -2],
  ['T1001', '信息中心', '接待', '评估专家组五人，住宿三晚。\n餐费<80元/人/天。', 12480.55, '待提交', -6],
] as const

const projects = ['日常办公', '智慧校园建设', '教师培训', '招生宣传']
const categories = ['交通费', '住宿费', '办公用品', '会议费', '资料印刷费']

const reports = [
  ['T1001', '信息中心', 3, 1486.5, '完成', -12],
  ['T1003', '教务处', 1, 268, '部门审核', -3],
  ['T1001', '信息中心', 2, 459.9, '待提交', -1],
  ['T1001', '信息中心', 2, 13706.45, '完成', -40],
] as const

/** The first report is for a business trip, and deducted from the money that was borrowed for it. */
const ofTrip = {
  is_business_trip: '出差报销',
  apply_no: 'BT0003',
  a_no: 'BT0003',
  is_borrow_money: '有',
  borrow_money_no: 'JK0001',
  borrow_no: 'JK0001',
  loan_amount: 3000,
  repayment_amount: 1513.5,
}

const invoices = [
  [1, 1, '普通发票', 326.5, '往返机场的出租车'],
  [1, 2, '专用发票', 1160, '会议酒店三晚'],
  [2, 5, '普通发票', 268, '期末试卷印刷'],
  [3, 3, '普通发票', 459.9, '机房标签和理线器'],
  [4, 4, '专用发票', 12480.55, '系统验收评审会'],
  [4, 1, '普通发票', 1225.9, '专家往返机票'],
] as const

const procurements = [
  ['T1001', '信息中心', '13800000001', '固定资产类', 9860, '完成', -15],
  ['T1003', '教务处', '13800000003', '耗材类', 1125, '采购审批', -2],
  ['T1001', '信息中心', '13800000001', '耗材类', 17860.5, '待提交', -4],
] as const

const purchases = [
  [1, '千兆交换机', '48口', 2, '台', 7600, '图书馆三楼网络扩容'],
  [1, '无线接入点', '吸顶式', 4, '个', 2260, '补足阅览室的无线信号'],
  [2, 'A4复印纸', '70g', 50, '包', 1125, '期末考试用纸'],
  // The amounts as users type them, in different formats.
  [3, '硒鼓', '兼容型', 40, '支', '12,000', '全校打印室一学期用量'],
  [3, '网线', '六类 305米', 10, '箱', '5000元', '教学楼A座换线'],
  [3, '理线架', '1U', 30, '个', '860.50', '教学楼A座换线'],
] as const

const budget_money = 50000
export default (): Area => ({
  tables: {
    srv_fin_borrow_money: {
      people: ['borrow_user'],
      rows: borrowings.map(
        ([user, dept, borrow_type, borrow_reason, borrow_amount, proc_state, days], index) => ({
          borrow_no: numbered('JK', index + 1),
          create_user: user,
          borrow_user: user,
          borrow_dept: dept,
          dept_name: dept,
          borrow_type,
          borrow_reason,
          borrow_amount,
          proc_state,
          borrow_time: day(days + 1, '09:00'),
          create_time: day(days, '10:15'),
        }),
      ),
      add(row, ask) {
        const user_disp = nameOf(row.borrow_user, ask)
        Object.assign(row, { borrow_no: numbered('JK', row.id), user_disp, dept_name: row.borrow_dept })
      },
    },

    srv_fin_expense_project: projects.map((project_name, index) => ({
      project_no: numbered('XM', index + 1),
      project_name,
    })),
    srv_fin_expense_type: categories.map((fin_name, index) => ({
      fin_no: numbered('FY', index + 1),
      fin_name,
    })),
    srv_fin_expense_report: {
      rows: reports.map(([user, dept, project, expense_amount, proc_state, days], index) => ({
        expense_no: numbered('BX', index + 1),
        create_user: user,
        operator_id: user,
        dept_name: dept,
        expense_dept_name: dept,
        applicant_bank: '城市商业银行大学城支行',
        applicant_bank_id: `990000000000${user.slice(1)}`,
        is_business_trip: '普通报销',
        is_borrow_money: '没有',
        expense_project_no: numbered('XM', project),
        expense_project_name: projects[project - 1],
        loan_amount: 0,
        repayment_amount: 0,
        expense_amount,
        proc_state,
        create_time: day(days, '14:30'),
        ...(index === 0 && ofTrip),
      })),
      add(row, ask, { children }) {
        row.expense_amount =
          sumOf(children.flatMap(({ data }) => (data ?? []) as Row[])) ?? row.expense_amount
        completeReport(row, ask)
      },
      update(row, changes, { school }) {
        const invoices = school.store.rows('srv_fin_expense_detail_list')
        const sum = sumOf(invoices.filter(({ mian_id }) => mian_id === row.id))
        if (sum !== undefined && 'expense_amount' in changes) changes.expense_amount = sum
      },
    },
    srv_fin_expense_detail_list: {
      rows: invoices.map(([mian_id, category, receipt_type, amount, remark], index) => ({
        mian_id,
        receipt_type,
        amount,
        remark,
        receipt_no: String(20481100 + index * 37),
        receipt_time: day(reports[mian_id - 1]![5] - 2, '11:20'),
        fin_no: numbered('FY', category),
        fin_name: categories[category - 1],
        create_time: day(reports[mian_id - 1]![5], '14:30'),
      })),
      add(row, ask) {
        row.fin_name = lookUp('srv_fin_expense_type', 'fin_no', row.fin_no, ask)?.fin_name
      },
    },

    srv_fin_procurement_apply: {
      rows: procurements.map(([user, dept, telephone, type, predict_money, proc_state, days], index) => ({
        apply_no: numbered('CG', index + 1),
        create_user: user,
        apply_user: user,
        apply_dept: numberOf(dept),
        a_dept: dept,
        employ_dept: numberOf(dept),
        e_dept: dept,
        telephone,
        type,
        predict_money,
        actual_money: proc_state === '完成' ? 9640 : null,
        budget_money,
        purchasers: proc_state === '采购审批' ? userList(['T1005', '孙伟']) : null,
        proc_state,
        create_time: day(days, '09:40'),
      })),
      add(row, ask) {
        const department = (number: unknown) => lookUp('deptService', 'dept_number', number, ask)?.dept_name
        checkBudget(row)
        Object.assign(row, {
          apply_no: numbered('CG', row.id),
          user_disp: nameOf(row.apply_user, ask),
          a_dept: department(row.apply_dept),
          e_dept: department(row.employ_dept),
          budget_money,
        })
      },
      update(_, changes, ask) {
        checkBudget(changes)
        if (changes.apply_user) changes.user_disp = nameOf(changes.apply_user, ask)
      },
    },
    srv_fin_procurement_apply_list: purchases.map(
      ([
        application,
        apply_goods_name,
        specifications_models,
        apply_count,
        metering_unit,
        predict_money,
        requirements,
      ]) => {
        const [apply_name, dept, , , , , days] = procurements[application - 1]!
        return {
          apply_no: numbered('CG', application),
          apply_name,
          apply_dept: numberOf(dept),
          storage_place: `${dept}库房`,
          material_sources: '外购',
          apply_goods_name,
          specifications_models,
          apply_count,
          metering_unit,
          predict_money,
          requirements,
          create_time: day(days, '09:40'),
        }
      },
    ),

    userMenuService: [
      menu('费用报销', 'expenseReportList', 'receipt', { sys_name: 'FIN', app_seq: 520, for: 'staff' }),
      menu('借款', 'borrowMoneyList', 'cash', { sys_name: 'FIN', app_seq: 521, for: 'staff' }),
      menu('采购申请', 'procurementApplyList', 'cart', { sys_name: 'FIN', app_seq: 522, for: 'staff' }),
    ],
  },

  processes: {
    'proc-fin-borrow-money': {
      title: '借款',
      about: 'borrow_reason',
      reasons: { 待提交: '请按接待标准重新核算金额' },
    },
    'proc-fin-expense-report': {
      title: '费用报销',
      about: 'expense_project_name',
      reasons: { 待提交: '这笔费用属于日常办公，请更改费用项目' },
    },
    // The app depends on these step numbers: step 9 asks for the purchasers, and step 10 can't be forwarded ("转派").
    'proc-fin-procurement-apply': {
      title: '采购申请',
      about: 'type',
      reasons: { 待提交: '这批耗材由教务处使用，请更改使用部门' },
      steps: { 9: '采购审批', 10: '采购确认' },
    },
  },

  rights: {
    srv_fin_borrow_money_add: isStaff,
    srv_fin_expense_report_add: isStaff,
    srv_fin_expense_detail_list_add: isStaff,
    srv_fin_procurement_apply_add: isStaff,
    srv_fin_procurement_apply_list_add: isStaff,
  },
})

function checkBudget({ predict_money }: Row) {
  if (Number(predict_money) > budget_money) throw new Refusal('预计占用金额超出部门预算余额')
}

/** Fills in the names for the picked numbers, and how much of a loan is left to pay back. */
function completeReport(row: Row, ask: Ask) {
  const project = lookUp('srv_fin_expense_project', 'project_no', row.expense_project_no, ask)
  const borrowing = lookUp('srv_fin_borrow_money', 'borrow_no', row.borrow_money_no, ask)
  const loan_amount = Number(borrowing?.borrow_amount ?? 0)
  Object.assign(row, {
    expense_no: numbered('BX', row.id),
    user_disp: nameOf(row.operator_id, ask),
    dept_name: row.expense_dept_name,
    a_no: row.apply_no,
    borrow_no: row.borrow_money_no,
    expense_project_name: project?.project_name,
    loan_amount,
    repayment_amount: Math.max(Number((loan_amount - Number(row.expense_amount)).toFixed(2)), 0),
  })
}

/** Returns what a report's invoices cost: an approval may depend on it, and users can type any sum. */
function sumOf(invoices: Row[]): number | undefined {
  const sum = invoices.reduce((total, { amount }) => total + Number(amount), 0)
  return invoices.length ? Number(sum.toFixed(2)) : undefined
}

function nameOf(user_number: unknown, { school, user }: Ask) {
  return (school.account(user_number) ?? user).user_disp
}

function lookUp(table: string, column: string, value: unknown, { school }: Ask): Row | undefined {
  return school.store.rows(table).find((row) => row[column] === value)
}
