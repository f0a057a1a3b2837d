import { longPatience } from '../../backend/http'
import { findStored } from '../../backend/finding'
import { eq, isAnswered, reading, textOf } from '../../backend/records'
import type { Desk, Once } from '../../backend/writes'
import { orders } from '../../campus/orders/orders'
import { moveLostStock, moveStock, type Movement } from '../../campus/orders/stock'
import { isPaid } from './rules'
import type { OrderWithLines } from './tables'
import { payableOf } from './together'

// A cancelled order gives its goods back to the stock, also when the answer to the cancellation got lost.

export function returnOf(order: OrderWithLines): Movement {
  const payable = payableOf(order)
  const is_parent = payable === order ? '否' : '是'
  return { order_id: payable.id, is_parent, io_mode: '退单', order_details_code: '' }
}

export const closingOnce = ({ api }: Desk, movement: Movement): Once => ({
  what: `cancellation of order ${textOf(movement.order_id)}`,
  note: { movement },
  isLasting: true,
  find: () =>
    findStored(api, reading(orders, [eq('id', movement.order_id)]), ([order]) => order && isClosed(order)),
})

const isClosed = ({ order_status }: OrderWithLines) => order_status === '关闭'

/** Books what earlier payments and cancellations have left to book, also those whose answer got lost. */
export async function catchUp(app: Desk): Promise<void> {
  const { api, notebook } = app
  await moveLostStock(app)
  for (const { what, at, note } of await notebook.entries()) {
    const movement: Movement | undefined = note?.movement
    if (!movement || Date.now() - at < longPatience) continue // the answer may still come
    const answer = await api.select(reading(orders, [eq('id', movement.order_id)]))
    if (!isAnswered(answer)) continue
    await notebook.strike(what)
    if (answer.data?.some(movement.io_mode === '退单' ? isClosed : isPaid)) await moveStock(app, movement)
  }
}
