import type { RowOf } from '../../backend/tables'
import type { Order, OrderLine } from '../../campus/orders/tables'

declare module '../../backend/tables' {
  // prettier-ignore
  interface Tables {
    srv_rear_mall_order_details_parcel:
      | 'order_code' | 'parcel_code' | 'delivery_state' | 'delivery_mode' | 'pick_up_station'
    srv_rear_mall_evaluated_merchant:
      | 'order_code' | 'merchant_code' | 'service_score' | 'is_anonymous' | 'health_score' | 'speed_score'
    srv_rear_mall_order_service:
      | 'apply_no' | 'back_type' | 'back_reasons' | 'back_amount_apply' | 'back_amount' | 'goods_name'
  }
}

/** The lines of an order that are delivered or picked up together. */
export interface Group extends RowOf<'srv_rear_mall_order_details_parcel'> {
  subCh?: OrderLine[]
}
/** An application for a refund, return, repair or exchange, with the order line that it concerns. */
export interface AfterSale extends RowOf<'srv_rear_mall_order_service'> {
  subCh?: OrderLine[]
}
/** An order as its card shows it. */
export interface OrderWithLines extends Order {
  subCh?: OrderLine[]
  /** If the checkout had several merchants: the parent order and all its parts. Read only while the order is unpaid. */
  parents?: Order[]
  parts?: Order[]
}
