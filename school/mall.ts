// What the shop's goods, carts and orders have in common at the school: stock, and the red packets of a buyer.
import type { Row } from './query'
import type { School } from './school'

export const merchantOf = (school: School, code: unknown) =>
  school.store.rows('srv_rear_mall_merchant_info').find((row) => row.merchant_code === code)

export const goodsOf = (school: School, code: unknown) =>
  school.store.rows('srv_rear_mall_goods_info').find((row) => row.goods_code === code)

/** The row that holds the price and stock of a cart or order line: its property combination, else its goods. */
export function variantOf(school: School, { goods_code, property_name }: Row): Row | undefined {
  const combinations = school.store.rows('srv_rear_mall_goods_property')
  const chosen = combinations.find(
    (row) => row.goods_code === goods_code && row.property_name === property_name,
  )
  return chosen ?? goodsOf(school, goods_code)
}

/** The order itself, or the merchants' orders below a parent. */
export function merchantOrdersOf(school: School, order: Row): Row[] {
  if (order.is_parent !== '是') return [order]
  const orders = school.store.rows('srv_rear_mall_order_basic')
  return orders.filter((row) => row.parent_order_code === order.order_code)
}

export function usablePacketsOf(school: School, user_number: unknown): Row[] {
  return school.store
    .rows('srv_rear_mall_coupon_grant')
    .filter((row) => row.pickup_user === user_number && row.used_flag === '否' && row.is_expired === '否')
}
