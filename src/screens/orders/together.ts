import { eq, oneOf, textOf, type Condition } from '../../backend/records'
import { priceText } from '../../backend/money'
import { noAnswerToRead } from '../../backend/writes'
import { orders } from '../../campus/orders/orders'
import { walletOf } from '../../campus/wallet/service'
import { noticeIfPaid } from '../../campus/wallet/till'
import type { ChildrenInfo, DeclaredScreen } from '../../runtime'
import { isPaid, isUnpaid } from './rules'
import type { OrderWithLines } from './tables'

// A checkout with several merchants creates an order for each merchant, and a parent order with the total. The
// platform's red packet reduces only that total. So these orders are paid together, and until then also cancelled
// together.

type Key = 'parent_order_code'
const partsOf = (is_parent: '是' | '否', column: string, into: string): ChildrenInfo<Key> => ({
  service: orders,
  by: { [column]: 'parent_order_code' },
  where: [({ item }) => (isUnpaid(item) ? eq('is_parent', is_parent) : undefined)],
  pageSize: false,
  into,
})
export const together = [partsOf('是', 'order_code', 'parents'), partsOf('否', 'parent_order_code', 'parts')]

/** Returns the order to pay or to cancel: the parent order, as long as it and all its parts are unpaid. */
export function payableOf(order: OrderWithLines): OrderWithLines {
  const [parent] = order.parents ?? []
  return parent && isUnpaid(parent) && order.parts?.every(isUnpaid) ? parent : order
}

/** Returns whether the wallet has paid the order. Its row may still say that it is unpaid. */
export const hasPaid = ({ app }: DeclaredScreen, order: OrderWithLines) =>
  [order, ...(order.parents ?? [])].some(({ id }) => walletOf(app).hasPaid(id))

/** Returns the condition for this order and all others that are cancelled with it. */
export function keyOfAll(order: OrderWithLines): Condition<'id'> {
  const payable = payableOf(order)
  if (payable === order) return eq('id', order.id)
  return oneOf('id', [payable, ...(order.parts ?? [])].map(({ id }) => id).join())
}

/** Returns the reads of the parent order and of its parts. */
const wholeOf = ({ children }: DeclaredScreen, order: OrderWithLines) =>
  order.parent_order_code ? ['parents', 'parts'].map((name) => children.of(order, name)) : []
export const failedOf = (ctrl: DeclaredScreen, order: OrderWithLines) =>
  wholeOf(ctrl, order).filter((read) => read?.hasFailed)

/**
 * Returns whether the parent order or its parts are still being read. Meanwhile the order can't be paid or cancelled.
 */
export const isAwaited = (ctrl: DeclaredScreen, order: OrderWithLines) =>
  wholeOf(ctrl, order).some((read) => !read || read.status === 'loading')
/** Returns a message if the order can't be paid or cancelled, because the parent order is unknown or already paid. */
export async function objectionTo(ctrl: DeclaredScreen, order: OrderWithLines): Promise<string | undefined> {
  await askForWhole(ctrl, order)
  if (isAwaited(ctrl, order) || failedOf(ctrl, order).length) return noAnswerToRead
  const paid = order.parents?.find(isPaid)
  if (paid) return `订单状态:${textOf(paid.order_status)}`
  return noticeIfPaid(ctrl.app, payableOf(order).id)
}

/** Repeats the reads that have failed. */
export async function askForWhole(ctrl: DeclaredScreen, order: OrderWithLines): Promise<void> {
  await Promise.all(failedOf(ctrl, order).map((read) => read!.retry()))
}

/** Returns the text about the orders that are paid together. Undefined for a single order, or until all are known. */
export function togetherText(ctrl: DeclaredScreen, order: OrderWithLines): string | undefined {
  const payable = payableOf(order)
  if (payable === order || !wholeOf(ctrl, order).every((read) => read?.isKnown)) return undefined
  const names = order.parts!.map(({ merchant_name }) => textOf(merchant_name)).join('、')
  return `${names}一起付款，共${priceText(payable.order_amount, '¥')}`
}
