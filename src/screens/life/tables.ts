declare module '../../backend/tables' {
  // prettier-ignore
  interface Tables {
    srv_rear_mall_delivery_parcel_fund: 'topname' | 'fund'
    srv_rear_mall_pictures_manage: 'pic_type' | 'state' | 'file_url'
    srv_sys_param: 'param_no' | 'param_value'
    srv_rear_mall_order_basic_home: 'dfk' | 'dfh' | 'psz' | 'dzq' | 'td'
    srv_life_circle_theme_info:
      | 'is_anonymous' | 'is_no_upvote' | 'is_no_comment' | 'read_type' | 'circle_id' | 'theme_name'
      | 'theme_content' | 'theme_type' | 'path' | 'read_count' | 'file_url' | 'parent_id' | 'reply_id'
      | 'reply_user'
  }
}

export {}
