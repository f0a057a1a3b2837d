declare module '../../backend/tables' {
  // prettier-ignore
  interface Tables {
    srv_rear_order_info_basic_analysis: 'merchant_no' | 'start_time' | 'end_time'
    srv_rear_order_user_evaluated: 'order_no' | 'comment' | 'user_number'
    srv_rear_order_merchant_dish_evaluated:
      | 'order_no' | 'dish_score' | 'dish_comment' | 'merchant_no' | 'merchant_name' | 'dish_no' | 'dish_name'
      | 'img_no' | 'is_anonymous'
  }
}

export {}
