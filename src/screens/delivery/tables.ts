import type { RowOf } from '../../backend/tables'

declare module '../../backend/tables' {
  // prettier-ignore
  interface Tables {
    srv_rear_mall_delivery_parcel:
      | 'parcel_code' | 'package_code' | 'order_code' | 'receive_name' | 'contact_way' | 'delivery_address'
      | 'courier' | 'courier_name' | 'telephone' | 'delivery_state' | 'delivery_type' | 'evaluated_state'
      | 'img_no'
    srv_rear_mall_evaluated_delivery:
      | 'parcel_code' | 'service_score' | 'comment' | 'is_anonymous' | 'delivery_type'
    srv_rear_mall_delivery_wages:
      | 'wages_month' | 'pay_state' | 'completion_number' | 'completion_amount' | 'pay_date'
    srv_rear_mall_delivery_courier_analysis: 'completion_time' | 'delivery_sum' | 'delivery_fee'
    srv_rear_mall_quantity_goods: 'courier' | 'number'
    srv_rear_mall_delivery_parcel_package:
      | 'package_code' | 'state' | 'rob_user' | 'depot_name' | 'delivery_area' | 'package_type'
      | 'regional_attributes' | 'order_quantity' | 'goods_number' | 'order_volume' | 'order_weight'
      | 'remuneration' | 'start_time' | 'end_time' | 'rob_user_name' | 'user_number' | 'courier_name'
      | 'dispatch_time' | 'completion_time' | 'rob_time'
    srv_rear_mall_delivery_track_record:
      | 'parcel_code' | 'remark' | 'delivery_state' | 'description' | 'delivery_place'
  }
}

export type Parcel = RowOf<'srv_rear_mall_delivery_parcel'>
/** Parcels that one courier carries together. */
export interface Package extends RowOf<'srv_rear_mall_delivery_parcel_package'> {
  subCh?: Parcel[]
}
