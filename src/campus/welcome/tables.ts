import type { RowOf } from '../../backend/tables'

declare module '../../backend/tables' {
  // prettier-ignore
  interface Tables {
    srv_fin_student_pay_statics:
      | 'uid' | 'charge_year' | 'to_pay_amount' | 'derate_amount' | 'actual_money' | 'payment_status'
    srv_fin_new_actual_charge_amount: 'uid' | 'charge_year' | 'pay_type' | 'charge_amount' | 'charge_time'
    srv_stu_aid_financially_green_apply:
      | 'uid' | 'school_year' | 'deferred_amount' | 'repayment_time'
  }
}

/** What a student owes and has paid. */
export type PayStatics = RowOf<'srv_fin_student_pay_statics'>
/** An application to pay later, or with a loan. */
export type GreenApplication = RowOf<'srv_stu_aid_financially_green_apply'>
