import type { RowOf } from '../../backend/tables'

declare module '../../backend/tables' {
  // prettier-ignore
  interface Tables {
    srv_rear_mall_goods_detail_coupon:
      | 'merchant_code' | 'goods_code' | 'title' | 'activit_name' | 'activit_begin_time' | 'activit_end_time'
    srv_rear_mall_goods_property_config: 'goods_code' | 'serial' | 'property_config_name' | 'value_list'
    srv_rear_mall_goods_property: 'goods_code' | 'property_name' | 'price' | 'old_price' | 'supply_number'
  }
}

/** An offer on a goods item. */
export type Offer = RowOf<'srv_rear_mall_goods_detail_coupon'>
/** A combination of properties that can be bought. */
export type Instance = RowOf<'srv_rear_mall_goods_property'>
export type Evaluation = RowOf<'srv_rear_mall_evaluated_goods'>
