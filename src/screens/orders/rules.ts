import { eq, isSameText, textOf, type Condition } from '../../backend/records'
import type { Value } from '../../backend/tables'
import type { Order, OrderLine } from '../../campus/orders/tables'
import type { Group } from './tables'

// The buttons for an order, a line and a delivery group, and the texts for their states.

export const isUnpaid = (order: Order) => order.order_status === '待付款'
export const isGift = (line: OrderLine) => line.goods_type === '赠品'
export const isPaid = (order: Order) => !isUnpaid(order) && order.order_status !== '关闭'

/** Returns the names of the actions on an order's card. */
export function buttonsOfOrder(order: Order, hasPaid = false): string[] {
  const waitsForPickUp = order.dzq === '待自取'
  return namesOf({
    caOrderTip: isUnpaid(order) && !hasPaid,
    payItem: isUnpaid(order) && !hasPaid,
    orderDetailsParcelList: isPaid(order) && order.parcel_code !== '' && !waitsForPickUp,
    GoodsAppraise: order.order_status === '待评价',
    orderDetailsZiquList: waitsForPickUp,
  })
}

/**
 * `back_state` holds the state of an after-sale application, but also "已签收" after the buyer has confirmed the
 * receipt. So "已签收" means that nothing was returned. Confirming the receipt overwrites the state of an application,
 * so the button shows only without an application, or after a refused one.
 */
export function buttonsOfLine(order: Order, line: OrderLine): string[] {
  if (!isPaid(order)) return []
  const isReturnable = !isGift(line) && ['', '未退货', '已签收'].includes(textOf(line.back_state))
  return namesOf({
    orderServiceAdd: isReturnable,
    upOutOrItem: isReturnable && line.state === '准备中',
    zuoItem: line.state === '待取货' && ['', '未退货', '被拒绝'].includes(textOf(line.back_state)),
  })
}

export function buttonsOfGroup({ parcel_code, delivery_mode, delivery_state }: Group): string[] {
  return namesOf({
    LogisticNode: parcel_code != null && delivery_mode !== '配货中',
    orderBasicDetail: delivery_state === '待自取',
    receive: delivery_state === '配送中',
    finished: delivery_state === '完成',
  })
}

function namesOf(buttons: Record<string, boolean>): string[] {
  return Object.keys(buttons).filter((name) => buttons[name])
}

/** Returns the conditions that select the lines of a delivery group from those of its order. */
export function linesOfGroup({ delivery_state, parcel_code }: Group): [Condition, Condition?] {
  if (delivery_state === '准备中')
    return [{ colName: 'parcel_code', ruleType: 'isnull' }, eq('state', '准备中')]
  if (delivery_state === '待自取') return [eq('state', '待取货'), eq('delivery_mode', '自取')]
  return [eq('parcel_code', parcel_code)]
}

export function statusText(order: Order, user_number: unknown): Value {
  const isBuyer = isSameText(order.create_user, user_number)
  return isUnpaid(order) && !isBuyer ? '等待买家付款' : order.order_status
}

/** Formats seconds in their two largest units; empty if `value` is no number. A full minute still reads "60秒". */
export function timeStamp(value: unknown): string {
  const seconds = parseInt(String(value))
  if (Number.isNaN(seconds)) return ''
  const minutes = Math.floor(seconds / 60)
  const hours = Math.floor(minutes / 60)
  if (seconds <= 60) return `${seconds}秒`
  if (minutes <= 60) return `${minutes}分${seconds % 60}秒`
  if (hours <= 24) return `${hours}小时${minutes % 60}分`
  return `${Math.floor(hours / 24)}天${hours % 24}小时`
}
