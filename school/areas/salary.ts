// Payslips. They are computed at each read, so that every member of staff has some.
import { day, menu, type Area } from '../area'
import { isStaff } from '../owners'
import type { Row } from '../query'
import type { Edition, SchoolInfo } from '../schools'

const kinds = ['basic', 'post', 'extra', 'gross', 'insurance', 'housing', 'tax', 'deducted', 'net'] as const
type Pay = Record<(typeof kinds)[number], number>

/** The column in which each payroll keeps each kind of pay. */
const payrolls: Record<Edition | 'group', Partial<Record<keyof Pay, string>>> = {
  tavro: {
    basic: 'gz1',
    post: 'salary_real',
    extra: 'gz10',
    gross: 'gz48',
    insurance: 'gz15',
    housing: 'gz16',
    tax: 'gz23',
    deducted: 'gz24',
    net: 'gz25',
  },
  pelmo: {
    basic: 'gz1',
    post: 'gz2',
    extra: 'gz8',
    gross: 'gz18',
    insurance: 'gz19',
    housing: 'gz20',
    tax: 'gz24',
    net: 'salary_real',
  },
  dresk: {
    basic: 'gz44',
    post: 'gz50',
    extra: 'gz57',
    gross: 'gz60',
    insurance: 'gz51',
    housing: 'gz69',
    tax: 'gz76',
    deducted: 'gz39',
    net: 'gz77',
  },
  group: {
    basic: 'gz1',
    post: 'salary_real',
    extra: 'gz10',
    gross: 'gz48',
    insurance: 'gz15',
    housing: 'gz16',
    tax: 'gz45',
    deducted: 'gz24',
    net: 'gz25',
  },
}

const groupRight = 'srv_fin_group_salary_info_select'
export default ({ edition }: SchoolInfo): Area => ({
  tables: {
    srv_fin_salary_info: ({ user }) => (isStaff(user) ? payslipsOf(user, edition, 14) : []),
    srv_fin_group_salary_info: ({ school }) =>
      school.store
        .rows('userService')
        .filter(isStaff)
        .flatMap((user) => payslipsOf(user, 'group', 3)),
    userMenuService: [
      menu('我的薪资', 'SalaryListPage', 'wallet', { sys_name: 'FIN', app_seq: 540, for: 'staff' }),
      menu('集团薪资', 'groupSalaryInfoList', 'business', {
        sys_name: 'FIN',
        app_seq: 541,
        at: ['tavro'],
        right: groupRight,
      }),
    ],
  },
  rights: { [groupRight]: (user) => user.user_number === 'T1004' },
})

/** Returns a user's payslips. That of the current month has not been paid out yet. */
function payslipsOf(user: Row, payroll: keyof typeof payrolls, months: number): Row[] {
  const { uid, user_number, user_disp, dept_name, id_card, email } = user
  return Array.from({ length: months }, (_, ago) => {
    const pay = payOf(Number(uid), ago)
    const amounts = kinds.flatMap((kind) =>
      payrolls[payroll][kind] ? [[payrolls[payroll][kind], pay[kind]]] : [],
    )
    return {
      id: Number(uid) * 100 + ago,
      salary_no: `XZ${uid}`,
      salary_time: monthBefore(ago),
      state: ago ? '已发放' : '待发放',
      user_number,
      user_disp,
      dept_name,
      dept_number: dept_name, // payslips show this column unchanged
      identity_no: id_card,
      remark: pay.extra ? '含值班费' : null,
      ...(payroll === 'tavro' && { gz37: '中级' }),
      ...(payroll === 'dresk' && { gz40: user_number }),
      ...(payroll === 'group' && { gz26: email }),
      ...Object.fromEntries(amounts),
    }
  })
}

function payOf(uid: number, ago: number): Pay {
  const [basic, post, extra] = [4200 + (uid % 10) * 150, 2600, (ago % 3) * 240]
  const [gross, insurance, housing] = [basic + post + extra, 712.5, 816]
  const tax = Math.round((gross - insurance - housing - 5000) * 0.03)
  const deducted = insurance + housing + tax
  return { basic, post, extra, gross, insurance, housing, tax, deducted, net: gross - deducted }
}

function monthBefore(ago: number): string {
  const month = new Date(`${day(0).slice(0, 7)}-01`)
  month.setUTCMonth(month.getUTCMonth() - ago)
  return month.toISOString().slice(0, 7)
}
