import { longPatience } from '../../backend/http'
import { findStored } from '../../backend/finding'
import { adding, eq, isAnswered, reading, textOf } from '../../backend/records'
import { write, type Desk, type Once } from '../../backend/writes'
import { orders } from '../../campus/orders/orders'
import type { OrderWithLines } from './tables'
import { payableOf } from './together'

// A cancelled order gives its goods back to the stock. That is a write of its own, after the order was closed, and a
// closed order has no button to send it with. So as long as either write is unclear, both are remembered under one
// name, and the next list sends what is missing.

export const stock = 'srv_rear_mall_goods_supply_number'
const cancellation = 'cancellation of order '

/** The stock movement of a cancellation. */
export function returnOf(order: OrderWithLines) {
  const payable = payableOf(order)
  const is_parent = payable === order ? '否' : '是'
  return { order_id: payable.id, is_parent, io_mode: '退单', order_details_code: '' }
}

type Return = ReturnType<typeof returnOf>
const named = (movement: Return) => ({
  what: cancellation + textOf(movement.order_id),
  note: movement,
  isLasting: true,
})

export const closingOnce = ({ api }: Desk, movement: Return): Once => ({
  ...named(movement),
  find: () =>
    findStored(api, reading(orders, [eq('id', movement.order_id)]), ([order]) => order && isClosed(order)),
})

export const returningOnce = ({ api }: Desk, movement: Return): Once => ({
  ...named(movement),
  find: () =>
    findStored(api, reading(stock, [eq('order_id', movement.order_id), eq('io_mode', movement.io_mode)])),
})

const isClosed = ({ order_status }: OrderWithLines) => order_status === '关闭'

/** Sends the stock movement of a cancellation whose answer was lost, unless it turns out to have arrived. */
export async function sendLostReturn(app: Desk): Promise<void> {
  const { api, notebook } = app
  const lost = await notebook.find(({ what }) => what.startsWith(cancellation))
  if (!lost) return
  const movement = lost.note as Return
  const answer = await api.select(reading(orders, [eq('id', movement.order_id)]))
  if (!isAnswered(answer)) return
  const [order] = answer.data ?? []
  if (order && isClosed(order))
    await write(app, adding(stock, [movement]), { successBy: 'state', once: returningOnce(app, movement) })
  // Later on it would be somebody else who closes the order.
  else if (Date.now() - lost.at > longPatience) await notebook.strike(lost.what)
}
