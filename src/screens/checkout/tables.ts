declare module '../../backend/tables' {
  // prettier-ignore
  interface Tables {
    srv_rear_mall_delivery_address:
      | 'is_default' | 'receive_name' | 'contact_way' | 'regional_code' | 'parent_name' | 'regional_name'
      | 'regional_build_code' | 'delivery_address'
    srv_rear_mall_depot_address: 'depot_code' | 'depot_name' | 'address'
    srv_rear_mall_cart_info_list:
      | 'merchant_name' | 'cart_id' | 'merchant_code' | 'merchant_type' | 'merchant_classify' | 'is_choose'
    srv_rear_mall_user_coupon: 'user_number' | 'general_use' | 'merchant_code' | 'goods_code'
    srv_rear_mall_coupon_eshop: 'merchant_code' | 'goods_code'
  }
}

export {}
