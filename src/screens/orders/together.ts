import { eq, oneOf, textOf, type Condition } from '../../backend/records'
import { priceText } from '../../backend/money'
import { noAnswerToRead } from '../../backend/writes'
import { orders } from '../../campus/orders/orders'
import { walletOf } from '../../campus/wallet/service'
import { noticeIfPaid } from '../../campus/wallet/till'
import type { ChildrenInfo, DeclaredScreen } from '../../runtime'
import { isPaid, isUnpaid } from './rules'
import type { OrderWithLines } from './tables'

// A checkout of several merchants makes an order for each, below a parent that holds the amount agreed: a red packet
// of the platform is taken off the whole. So until they are paid, they are paid and cancelled together.

type Key = 'parent_order_code'
const partsOf = (is_parent: '是' | '否', column: string, into: string): ChildrenInfo<Key> => ({
  service: orders,
  by: { [column]: 'parent_order_code' },
  where: [({ item }) => (isUnpaid(item) ? eq('is_parent', is_parent) : undefined)],
  pageSize: false,
  into,
})
export const together = [partsOf('是', 'order_code', 'parents'), partsOf('否', 'parent_order_code', 'parts')]

/** The order to pay or to cancel: the parent, as long as no merchant's order was settled by itself. */
export function payableOf(order: OrderWithLines): OrderWithLines {
  const [parent] = order.parents ?? []
  return parent && isUnpaid(parent) && order.parts?.every(isUnpaid) ? parent : order
}

/** The wallet has paid for it, though its row may not say so yet. */
export const hasPaid = ({ app }: DeclaredScreen, order: OrderWithLines) =>
  [order, ...(order.parents ?? [])].some(({ id }) => walletOf(app).hasPaid(id))

/** Names all orders that are cancelled with this one. */
export function keyOfAll(order: OrderWithLines): Condition<'id'> {
  const payable = payableOf(order)
  if (payable === order) return eq('id', order.id)
  return oneOf('id', [payable, ...(order.parts ?? [])].map(({ id }) => id).join())
}

/** How the reads of the whole stand. */
const wholeOf = ({ children }: DeclaredScreen, order: OrderWithLines) =>
  order.parent_order_code ? ['parents', 'parts'].map((name) => children.of(order, name)) : []
export const failedOf = (ctrl: DeclaredScreen, order: OrderWithLines) =>
  wholeOf(ctrl, order).filter((read) => read?.hasFailed)

/** Nobody pays or cancels a part before the whole is known, nor after it was paid. */
export const isAwaited = (ctrl: DeclaredScreen, order: OrderWithLines) =>
  wholeOf(ctrl, order).some((read) => !read || read.status === 'loading')
export async function objectionTo(ctrl: DeclaredScreen, order: OrderWithLines): Promise<string | undefined> {
  await askForWhole(ctrl, order)
  if (isAwaited(ctrl, order) || failedOf(ctrl, order).length) return noAnswerToRead
  const paid = order.parents?.find(isPaid)
  if (paid) return `订单状态:${textOf(paid.order_status)}`
  return noticeIfPaid(ctrl.app, payableOf(order).id)
}

/** Asks again for what got no answer. */
export async function askForWhole(ctrl: DeclaredScreen, order: OrderWithLines): Promise<void> {
  await Promise.all(failedOf(ctrl, order).map((read) => read!.retry()))
}

/** What the buyer reads about the others; nothing about an order that stands alone, or while they are unknown. */
export function togetherText(ctrl: DeclaredScreen, order: OrderWithLines): string | undefined {
  const payable = payableOf(order)
  if (payable === order || !wholeOf(ctrl, order).every((read) => read?.isKnown)) return undefined
  const names = order.parts!.map(({ merchant_name }) => textOf(merchant_name)).join('、')
  return `${names}一起付款，共${priceText(payable.order_amount, '¥')}`
}
