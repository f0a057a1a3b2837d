// Tuition fees: what a student is charged and has paid, and the green channel that defers it.
import { day, readQuietly, type Area, type Ask } from '../area'
import type { Row } from '../query'

const charge_year = 6

const charges = [
  { fin_name: '学费', fin_type: '学费', charge_amount: 9800 },
  { fin_name: '住宿费', fin_type: '住宿费', charge_amount: 1200 },
  { fin_name: '教材费', fin_type: '教材费', charge_amount: 500 },
]

export default (): Area => ({
  tables: {
    srv_fin_new_should_charge_amount: ['2007', '2008'].flatMap((uid) =>
      charges.map((charge) => ({ ...charge, uid, charge_year, is_optional: '必选' })),
    ),
    srv_fin_new_actual_charge_amount: [
      { uid: '2008', charge_year, pay_type: '微信', charge_amount: 11500, charge_time: day(-3, '20:15') },
    ],
    srv_fin_student_pay_statics: statistics,
    srv_stu_aid_financially_green_apply: [],
  },
  services: {
    srv_stu_aid_financially_green_apply: readQuietly,
  },
})

/** One row for each student who is charged anything. */
function statistics({ school: { store } }: Ask): Row[] {
  const charged = store.rows('srv_fin_new_should_charge_amount')
  return [...new Set(charged.map(({ uid }) => uid))].map((uid) => {
    const sumOf = (rows: Row[]) =>
      rows.filter((row) => row.uid === uid).reduce((sum, row) => sum + Number(row.charge_amount), 0)
    const actual_money = sumOf(store.rows('srv_fin_new_actual_charge_amount'))
    const to_pay_amount = sumOf(charged) - actual_money
    const payment_status = to_pay_amount > 0 ? '未缴清' : to_pay_amount ? '缴清结余' : '已缴清'
    return { uid, charge_year, to_pay_amount, derate_amount: 0, actual_money, payment_status }
  })
}
