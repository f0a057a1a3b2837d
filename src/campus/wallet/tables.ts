declare module '../../backend/tables' {
  // prettier-ignore
  interface Tables {
    srv_pay_qrcode_account_mgmt:
      | 'uid' | 'signature' | 'account_state' | 'account_name' | 'img_no' | 'manager_uid' | 'balance'
      | 'pay_password'
    srv_fin_net_pay_account: 'pay_type' | 'use_for' | 'pay_arg'
    srv_rear_mall_goods_supply_number: 'order_id' | 'is_parent' | 'order_details_code' | 'io_mode'
    srv_pay_qrcode_account_mgmt_paypassword:
      | 'manager_uid' | 'old_pay_password' | 'new_pay_password' | 'message' | 'result'
    srv_pay_qrcode_trade_record:
      | 'trade_details' | 'trade_amount' | 'pay_signature' | 'pay_password' | 'pay_account_device_key'
      | 'get_signature' | 'get_terminal_no' | 'payee_uid' | 'get_account_device_key' | 'get_account_get_key'
      | 'order_no' | 'remark'
    srv_pay_qrcode_trade_record_order: 'order_id'
    srv_pay_qrcode_trade_key: 'terminal_no' | 'account_code' | 'state'
    srv_pay_qrcode_trade_record_app:
      | 'user_number' | 'trade_type' | 'trade_amount' | 'trade_details' | 'trade_result' | 'order_no'
  }
}

export {}
