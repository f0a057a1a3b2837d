declare module '../../backend/tables' {
  interface Tables {
    srv_oa_pubinfo_advice_reply: 'advice_id' | 'apply_name' | 'reply_type' | 'reply_content' | 'remark'
  }
}

export {}
