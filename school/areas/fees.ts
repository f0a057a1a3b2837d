// Tuition fees: what a student is charged and has paid, and the green channel, which defers a payment.
import { day, menu, now, picture, Refusal, type Area, type Ask } from '../area'
import type { Row } from '../query'
import type { SchoolInfo } from '../schools'
import { students } from './accounts'

const charge_year = 6

const required = (fin_name: string, charge_amount: number) => ({
  fin_name,
  fin_type: fin_name,
  charge_amount,
  is_optional: '必选',
})
const optional = (fin_name: string, charge_amount: number, is_select: string, whether_cancel: string) => ({
  ...required(fin_name, charge_amount),
  is_optional: '可选',
  is_select,
  whether_cancel,
})

const ofNewStudents = [required('学费', 9800), required('住宿费', 1200), required('教材费', 500)]
const ofOthers = [
  required('学费', 5800),
  required('住宿费', 1200),
  optional('教材费', 420.5, '是', '否'),
  optional('体检费', 60, '否', '是'),
]

/** The optional items on the fee detail screen. A paid one becomes a charge of the student, with the type "其他". */
const offers: Row[] = [
  { id: 1, fin_name: '大学生医疗保险', toll_amount: 280, remark: '保期一年，含门诊和住院。' },
  { id: 2, fin_name: '床上用品', toll_amount: 360, remark: '被褥、枕头和两套被罩，也可以自带。' },
  {
    id: 3,
    fin_name: '实训耗材',
    toll_amount: 150.5,
    major_id: '0101',
    is_select: '是',
    whether_cancel: '否',
  },
  { id: 4, fin_name: '琴房使用费', toll_amount: 200, major_id: '0301', is_select: '是' },
]

const application = {
  school_year: charge_year,
  repayment_method: '1',
  difficulty_level: '1',
  family_type: '2',
  family_population: 5,
  average_monthly_income: 850,
  home_income_source: '务农',
  home_address: '青山县石桥镇',
}
const applications = [
  ['S2004', 6000, '完成', -18],
  ['S2005', 4000, '学生处审核', -2],
  ['S2002', 5250.5, '待提交', -6],
] as const

export default ({ edition }: SchoolInfo): Area => {
  const green = `greenApply${edition[0]!.toUpperCase()}${edition.slice(1)}`
  const place = { sys_name: 'FIN', app_seq: 500 } as const
  return {
    tables: {
      srv_fin_new_should_charge_amount: {
        rows: [
          ...chargesOf(['2001', '2002', '2003', '2004', '2005', '2006'], ofOthers),
          ...chargesOf(['2007', '2008'], ofNewStudents),
        ],
      },
      srv_fin_new_should_charge_amount_spot: chargesByExaminee,
      srv_fin_set_major_charge_optional: offersToStudents,
      srv_fin_pay_exception: {
        rows: [
          {
            uid: '2001',
            charge_year,
            type: '生源地助学贷款',
            exception_amount: 2000,
            create_time: day(-15, '10:20'),
          },
        ],
      },
      srv_fin_new_actual_charge_amount: {
        rows: [
          { uid: '2008', charge_year, pay_type: '微信', charge_amount: 11500, charge_time: day(-3, '20:15') },
        ],
      },
      srv_fin_student_pay_statics: statistics,

      srv_stu_aid_financially_green_apply: {
        rows: applications.map(([uid, deferred_amount, proc_state, filed]) => ({
          ...application,
          uid,
          stu_no: uid,
          dept_name: students.find(([number]) => number === uid)![3],
          deferred_amount,
          relatives_mobile: `1390000${uid.slice(1)}`,
          repayment_time: day(60),
          file_list: 'F-green',
          proc_state,
          create_user: uid,
          create_time: day(filed, '20:40'),
        })),
        add: apply,
      },

      srv_qvfile_service: [
        { file_no: 'F-green', src_name: '困难证明.png', fileurl: picture('documentText', 2) },
      ],

      userMenuService: [
        menu('线上缴费', 'PayCostList', 'card', { ...place, app_seq: 3, for: 'students' }),
        menu('绿色通道', `${green}List`, 'leaf', { ...place, for: 'students' }),
        menu('绿色通道', `${green}List`, 'leaf', { ...place, app_seq: 3, for: ['T1006'] }),
        menu('申请绿色通道', `${green}Add`, 'create', { ...place, app_seq: 501, for: 'students' }),
      ],
    },
    processes: {
      'proc-stu-aid-financially-green-apply': {
        title: '绿色通道申请',
        steps: { 1: '学生处审核' },
        approver: 'T1006',
        reasons: { 待提交: '请上传家庭困难的证明' },
      },
    },
    rights: { srv_stu_aid_financially_green_apply_add: (user) => user.user_type === '2' },
  }
}

/**
 * Books a tuition payment by WeChat. A large sum can be paid in batches, which all name the same optional items. These
 * are charged only once.
 */
export function bookTuition({ user_number, total_fee, optionids }: Row, ask: Ask) {
  const { store } = ask.school
  const { uid } = ask.school.account(user_number)!
  const payment = { pay_type: '微信', charge_amount: Number(total_fee) / 100, charge_time: now() }
  store.add('srv_fin_new_actual_charge_amount', { uid, charge_year, ...payment }, ask)

  const chosen = String(optionids).split('-')
  for (const { id, fin_name, toll_amount } of offers) {
    if (!chosen.includes(String(id)) || isBooked(uid, id, ask)) continue
    const charge = { ...optional(String(fin_name), Number(toll_amount), '是', '否'), fin_type: '其他' }
    store.add('srv_fin_new_should_charge_amount', { uid, charge_year, offer_id: id, ...charge }, ask)
  }
}

function chargesOf(uids: string[], charges: Row[]): Row[] {
  return uids.flatMap((uid) =>
    charges.map((charge, index) => ({ ...charge, uid, charge_year, order_charge: index + 1 })),
  )
}

function chargesByExaminee({ school: { store } }: Ask): Row[] {
  const students = store.rows('srv_stu_student_info_basic')
  return store
    .rows('srv_fin_new_should_charge_amount')
    .map((charge) => ({ ...charge, ks_no: students.find(({ uid }) => uid === charge.uid)?.ksh }))
}

function offersToStudents(ask: Ask): Row[] {
  return ask.school.store.rows('srv_stu_student_info_basic').flatMap(({ uid }) =>
    offers.map((offer) => {
      const pay_status = isBooked(uid, offer.id, ask) ? '已缴' : '未缴'
      return { ...offer, uid, charge_year, pay_status, pay_status1: pay_status }
    }),
  )
}

function isBooked(uid: unknown, offer_id: unknown, { school }: Ask): boolean {
  return school.store
    .rows('srv_fin_new_should_charge_amount')
    .some((row) => row.uid === uid && row.offer_id === offer_id)
}

/** Returns one row for each student with charges. The sums are computed in fen. */
function statistics({ school: { store } }: Ask): Row[] {
  const charged = store.rows('srv_fin_new_should_charge_amount').filter((row) => row.is_select !== '否')
  return [...new Set(charged.map(({ uid }) => uid))].map((uid) => {
    const fenOf = (rows: Row[], column: string) =>
      rows
        .filter((row) => row.uid === uid)
        .reduce((sum, row) => sum + Math.round(Number(row[column]) * 100), 0)
    const paid = fenOf(store.rows('srv_fin_new_actual_charge_amount'), 'charge_amount')
    const reduced = fenOf(store.rows('srv_fin_pay_exception'), 'exception_amount')
    const owed = fenOf(charged, 'charge_amount') - reduced - paid
    return {
      uid,
      charge_year,
      to_pay_amount: owed / 100,
      derate_amount: reduced / 100,
      actual_money: paid / 100,
      payment_status: owed > 0 ? '未缴清' : owed ? '缴清结余' : '已缴清',
    }
  })
}

function apply(row: Row, { user }: Ask) {
  if (row.uid !== user.user_number) throw new Refusal('只能为本人申请')
  Object.assign(row, { user_disp: user.user_disp, dept_name: user.dept_name })
}
