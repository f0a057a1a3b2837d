declare module '../../backend/tables' {
  interface Tables {
    srv_user_card_bind_service: 'card_no' | 'user_number'
    srv_sys_bind_terminal: 'phone_no' | 'device_key' | 'verify_code'
  }
}

export {}
