import type { RowOf } from '../../backend/tables'

declare module '../../backend/tables' {
  // prettier-ignore
  interface Tables {
    srv_rear_mall_order_basic:
      | 'order_code' | 'merchant_code' | 'merchant_name' | 'merchant_state' | 'order_status' | 'delivery_mode' | 'pay_method'
      | 'is_parent' | 'total_amount' | 'order_amount' | 'receive_name' | 'contact_way' | 'delivery_address'
      | 'details_number' | 'dzq' | 'parcel_code' | 'discount_amount' | 'kd_discount_amount' | 'delivery_fee'
      | 'pack_charge' | 'delivery_room_code' | 'regional_name' | 'regional_code' | 'delivery_volume'
      | 'delivery_weight' | 'delivery_date' | 'delivery_time' | 'replace_uid' | 'tableware_number' | 'remark'
      | 'parent_order_code' | 'pay_status' | 'remaining_time'
    srv_rear_mall_order_details:
      | 'order_code' | 'merchant_code' | 'goods_code' | 'goods_name' | 'goods_company' | 'main_pictures'
      | 'number' | 'goods_type' | 'goods_price' | 'goods_amount' | 'delivery_mode' | 'back_type'
      | 'back_state' | 'state' | 'order_details_code' | 'total_amount' | 'parcel_code' | 'is_complete'
      | 'depot_code' | 'depot_name' | 'property_name' | 'back_amount' | 'discount_amount'
      | 'kd_discount_amount' | 'type_code' | 'no_depot_explain' | 'merchant_name'
    srv_rear_mall_delivery_courier:
      | 'courier' | 'courier_name' | 'telephone' | 'img_no' | 'user_number' | 'gender' | 'state'
      | 'delivery_state' | 'regional_code' | 'user_disp'
    srv_rear_mall_evaluated_goods:
      | 'goods_code' | 'nickname' | 'goods_score' | 'goods_comment' | 'img_no' | 'merchant_code'
      | 'order_code' | 'order_details_code' | 'is_anonymous'
  }
}

/** A shop order of one merchant, or of several. */
export type Order = RowOf<'srv_rear_mall_order_basic'>
/** Goods of an order. */
export type OrderLine = RowOf<'srv_rear_mall_order_details'>
