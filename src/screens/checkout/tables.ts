import type { RowOf, Value } from '../../backend/tables'
import type { TickedLine } from '../../campus/goods/tables'

declare module '../../backend/tables' {
  // prettier-ignore
  interface Tables {
    srv_rear_mall_delivery_address:
      | 'is_default' | 'receive_name' | 'contact_way' | 'regional_code' | 'parent_name' | 'regional_name'
      | 'regional_build_code' | 'delivery_address'
    srv_rear_mall_depot_address: 'depot_code' | 'depot_name' | 'address'
    srv_rear_mall_cart_info_list:
      | 'merchant_name' | 'cart_id' | 'merchant_code' | 'merchant_type' | 'merchant_classify' | 'is_choose'
      | 'merchant_state' | 'total_amount' | 'delivery_fee' | 'pack_charge' | 'volume' | 'weight'
    srv_rear_mall_user_coupon:
      | 'user_number' | 'general_use' | 'merchant_code' | 'goods_code' | 'activit_name' | 'activit_code'
      | 'coupon_name' | 'coupon_code' | 'coupon_serial_no' | 'face_value' | 'preferential_type'
      | 'use_option_start' | 'use_option_end' | 'description' | 'condition_flag'
    srv_rear_mall_coupon_grant:
      | 'pickup_user' | 'pickup_amount' | 'coupon_code' | 'coupon_serial_no' | 'used_flag' | 'pickup_time'
      | 'activit_name' | 'activit_code' | 'face_value' | 'begin_time' | 'end_time' | 'is_new'
    srv_rear_mall_goods_activities: 'activit_code' | 'merchant_code' | 'range_of_activity'
    srv_rear_mall_coupon_eshop:
      | 'merchant_code' | 'goods_code' | 'description' | 'present_flag' | 'activit_code' | 'coupon_code'
      | 'face_value'
  }
}

/** A line of the cart, ticked or not, with the delivery modes that its goods allow. */
export interface CartLine extends Omit<RowOf<'srv_rear_mall_cart_info'>, 'is_choose'>, TickedLine {
  /** The stored tick. The app writes true or false, and the server returns that in one of several forms. */
  is_choose?: Value | boolean
  modes?: string[]
  /** The quantity when the checkout was opened. */
  inCart?: Value
}
/** A red packet that the buyer has. */
export type Packet = RowOf<'srv_rear_mall_user_coupon'>
/** A merchant's activity. Some activities give a red packet with the order. */
export type Activity = RowOf<'srv_rear_mall_coupon_eshop'>
/** A red packet in the user's list, with the scopes of all activities. */
export interface Grant extends RowOf<'srv_rear_mall_coupon_grant'> {
  scopes?: RowOf<'srv_rear_mall_goods_activities'>[]
}
export type Address = RowOf<'srv_rear_mall_delivery_address'>
export type Depot = RowOf<'srv_rear_mall_depot_address'>
