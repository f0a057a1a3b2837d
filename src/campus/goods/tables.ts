import type { Cells, RowOf } from '../../backend/tables'

declare module '../../backend/tables' {
  // prettier-ignore
  interface Tables {
    srv_rear_mall_goods_info:
      | 'goods_code' | 'goods_name' | 'merchant_code' | 'merchant_name' | 'merchant_state' | 'goods_type'
      | 'goods_company' | 'type_code' | 'type_path' | 'main_pictures' | 'file_url' | 'introduction'
      | 'is_optional_property' | 'price' | 'old_price' | 'supply_state' | 'supply_number' | 'is_hot'
      | 'month_sales' | 'cumulative_sales' | 'evaluated_count' | 'red_name' | 'delivery_mode' | 'pack_charge'
      | 'mixed_coefficient' | 'weight' | 'min_price' | 'max_price' | 'min_old_price' | 'max_old_price'
    srv_rear_mall_goods_type: 'type_code' | 'type_name' | 'parent_code' | 'sales' | 'is_hot'
    srv_rear_mall_cart_info:
      | 'number' | 'main_pictures' | 'is_choose' | 'remark' | 'goods_code' | 'goods_type' | 'property_name'
      | 'type' | 'goods_name' | 'goods_company' | 'price' | 'old_price' | 'delivery_mode' | 'supply_number'
      | 'pack_charge' | 'mixed_coefficient' | 'weight'
    srv_rear_mall_merchant_info:
      | 'merchant_code' | 'merchant_name' | 'merchant_type' | 'merchant_classify' | 'merchant_state'
      | 'merchant_address' | 'merchant_uid' | 'main_pictures' | 'delivery_fee'
  }
}

export type Goods = RowOf<'srv_rear_mall_goods_info'>
export type GoodsType = RowOf<'srv_rear_mall_goods_type'>
export type Merchant = RowOf<'srv_rear_mall_merchant_info'>

/** The columns that a line of goods or dishes shows. */
export type Line = Cells<
  | 'main_pictures'
  | 'dish_pictures'
  | 'goods_name'
  | 'dish_name'
  | 'property_name'
  | 'dishes_flavor'
  | 'goods_company'
  | 'dish_company'
  | 'number'
>

/** A line of a cart. */
export interface TickedLine extends Line {
  ckState?: boolean
  /** False while its quantity is edited. */
  showFinish?: boolean
}

/** A line with the buyer's stars and comment. */
export interface Scored extends Line {
  starcore: number
  starval: string
}
