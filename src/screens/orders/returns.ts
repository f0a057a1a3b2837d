import { longPatience } from '../../backend/http'
import { findStored } from '../../backend/finding'
import { eq, isAnswered, reading, textOf } from '../../backend/records'
import type { Desk, Once } from '../../backend/writes'
import { orders } from '../../campus/orders/orders'
import { moveLostStock, moveStock, type Movement } from '../../campus/orders/stock'
import type { OrderWithLines } from './tables'
import { payableOf } from './together'

// A cancelled order gives its goods back to the stock, also when the answer to the cancellation got lost.

const cancellation = 'cancellation of order '

export function returnOf(order: OrderWithLines): Movement {
  const payable = payableOf(order)
  const is_parent = payable === order ? '否' : '是'
  return { order_id: payable.id, is_parent, io_mode: '退单', order_details_code: '' }
}

export const closingOnce = ({ api }: Desk, movement: Movement): Once => ({
  what: cancellation + textOf(movement.order_id),
  note: { ...movement },
  isLasting: true,
  find: () =>
    findStored(api, reading(orders, [eq('id', movement.order_id)]), ([order]) => order && isClosed(order)),
})

const isClosed = ({ order_status }: OrderWithLines) => order_status === '关闭'

/** Books what earlier payments and cancellations have left to book. */
export async function catchUp(app: Desk): Promise<void> {
  const { api, notebook } = app
  await moveLostStock(app)
  const lost = await notebook.find(({ what }) => what.startsWith(cancellation))
  if (!lost || Date.now() - lost.at < longPatience) return // the answer may still come
  const movement = lost.note as Movement
  const answer = await api.select(reading(orders, [eq('id', movement.order_id)]))
  if (!isAnswered(answer)) return
  await notebook.strike(lost.what)
  if (answer.data?.some(isClosed)) await moveStock(app, movement)
}
