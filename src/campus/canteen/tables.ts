import type { RowOf } from '../../backend/tables'

declare module '../../backend/tables' {
  // prettier-ignore
  interface Tables {
    srv_rear_order_info_basic:
      | 'order_no' | 'order_status' | 'merchant_no' | 'merchant_name' | 'order_uid' | 'total_amount'
      | 'order_amount' | 'packing_charge' | 'discount_amount' | 'details_number' | 'pay_method'
      | 'tableware_method' | 'tableware_number' | 'back_status' | 'withdrawal_time' | 'dish_no'
      | 'estimate_withdrawal_time' | 'withdrawal_uid' | 'remark'
    srv_rear_order_info_details:
      | 'dish_no' | 'dish_name' | 'dish_pictures' | 'amount' | 'dish_price' | 'dish_company' | 'number'
      | 'order_no' | 'merchant_no'
    srv_rear_order_merchant_dishes_flavor: 'flavor_no' | 'flavor_name' | 'dish_no' | 'merchant_no'
    srv_rear_order_merchant_evaluated:
      | 'order_no' | 'merchant_no' | 'service_score' | 'health_score' | 'speed_score' | 'is_anonymous'
    srv_rear_order_cart_info:
      | 'dish_no' | 'dish_name' | 'dish_number' | 'dish_price' | 'dish_old_price' | 'dish_company'
      | 'dish_pictures' | 'flavor_no' | 'type' | 'packing_charge' | 'mixed_coefficient'
    srv_rear_order_cart_info_list:
      | 'cart_id' | 'merchant_no' | 'merchant_name' | 'total_amount' | 'total_pack_amount' | 'packing_charge'
    srv_rear_order_merchant_info:
      | 'uid' | 'merchant_no' | 'merchant_name' | 'merchant_type' | 'merchant_state' | 'merchant_pictures'
      | 'dining_hall_no' | 'dining_hall_type' | 'dining_hall_state' | 'can_make_number' | 'merchant_position'
      | 'merchant_address' | 'merchant_description' | 'health_score' | 'speed_score' | 'service_score'
  }
}

/** An order at a stall. */
export interface MealOrder extends RowOf<'srv_rear_order_info_basic'> {
  subCh?: MealLine[]
}
export type MealLine = RowOf<'srv_rear_order_info_details'>
export interface CartDish extends RowOf<'srv_rear_order_cart_info'> {
  ckState?: boolean
  showFinish?: boolean
}
/** The dishes of one stall in the cart, with the server's totals. */
export interface CartStall extends RowOf<'srv_rear_order_cart_info_list'> {
  subCh?: CartDish[]
  pckState?: boolean
}
