import type { RowOf } from '../../backend/tables'

declare module '../../backend/tables' {
  // prettier-ignore
  interface Tables {
    srv_fin_new_should_charge_amount:
      | 'uid' | 'charge_year' | 'fin_name' | 'fin_type' | 'charge_amount' | 'is_optional' | 'order_charge'
      | 'is_select' | 'whether_cancel'
    srv_fin_set_major_charge_optional:
      | 'uid' | 'charge_year' | 'fin_name' | 'toll_amount' | 'remark' | 'pay_status' | 'pay_status1' | 'major_id'
      | 'is_select' | 'whether_cancel'
    srv_fin_pay_exception: 'uid' | 'charge_year' | 'type' | 'exception_amount'
    srv_fin_new_should_charge_amount_spot:
      | 'fin_name' | 'fin_type' | 'charge_amount' | 'is_optional' | 'uid' | 'charge_year' | 'order_charge'
      | 'ks_no' | 'is_select' | 'whether_cancel'
  }
}

/** An item that the school charges. */
export type Charge = RowOf<'srv_fin_new_should_charge_amount'>
/** An item that a student can choose, in the fee list and in the fee detail. */
export type OptionalCharge = Charge & RowOf<'srv_fin_set_major_charge_optional'>
