declare module '../../backend/tables' {
  // prettier-ignore
  interface Tables {
    srv_mynotice_send:
      | 'is_receipt' | 'title' | 'notice_content' | 'file_url' | 'user_disp' | 'sen_time' | 'info_status'
      | 'biz_status'
  }
}

export {}
