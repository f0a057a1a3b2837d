declare module '../../backend/tables' {
  // prettier-ignore
  interface Tables {
    srv_oa_pubinfo_bulletin:
      | 'is_banner_disp' | 'stick' | 'category' | 'title' | 'content' | 'publish_dept' | 'publisher'
      | 'banner_img' | 'file_no' | 'banner_disp_order' | 'url'
    userMenuService: 'app_name' | 'app_url' | 'app_icon' | 'if_app' | 'sys_name' | 'app_seq'
    srv_acs_gatemachine_group_bind_record:
      | 'user_number' | 'building_name' | 'gate_machine_group_name' | 'bind_state'
  }
}

export {}
