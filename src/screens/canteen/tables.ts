import type { RowOf } from '../../backend/tables'

declare module '../../backend/tables' {
  // prettier-ignore
  interface Tables {
    srv_rear_order_info_basic_analysis:
      | 'merchant_no' | 'start_time' | 'end_time' | 'dish_name'
      | `${'breakfast' | 'lunch' | 'dinner' | 'total'}_${'amount' | 'count'}`
    srv_rear_order_user_evaluated: 'order_no' | 'comment' | 'user_number'
    srv_rear_order_merchant_dish_evaluated:
      | 'order_no' | 'dish_score' | 'dish_comment' | 'merchant_no' | 'merchant_name' | 'dish_no' | 'dish_name'
      | 'img_no' | 'is_anonymous' | 'order_detail_id' | 'nickname' | 'h_nickname' | 'h_comment'
  }
}

/** A customer's comment on a dish. */
export type Comment = RowOf<'srv_rear_order_merchant_dish_evaluated'>
/** The stall's reply to a comment. */
export type Reply = RowOf<'srv_rear_order_user_evaluated'>
/** The sales of one dish. */
export type Sale = RowOf<'srv_rear_order_info_basic_analysis'>
