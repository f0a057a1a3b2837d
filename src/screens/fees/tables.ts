declare module '../../backend/tables' {
  // prettier-ignore
  interface Tables {
    srv_fin_new_should_charge_amount_spot:
      | 'fin_name' | 'fin_type' | 'charge_amount' | 'is_optional' | 'uid' | 'charge_year' | 'order_charge'
      | 'ks_no' | 'is_select' | 'whether_cancel'
  }
}

export {}
