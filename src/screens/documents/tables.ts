declare module '../../backend/tables' {
  // prettier-ignore
  interface Tables {
    srv_oa_elec_doc_dispatching:
      | 'impt_level' | 'pri_level' | 'copy_to' | 'title' | 'template_name' | 'post_office' | 'suffix'
      | 'post_number' | 'addressee' | 'reports_to' | 'category' | 'is_receipt' | 'send_status' | 'send_time'
      | 'content' | 'file_no' | 'user_disp' | 'jointly_sign' | 'issued_date' | 'draft_time' | 'post_year'
      | 'post_dept' | 'open_way' | 'elec_type'
  }
}

export {}
