import type { Api } from '../../backend/api'
import { longPatience } from '../../backend/http'
import { findStored } from '../../backend/finding'
import { eq, reading, textOf } from '../../backend/records'
import type { Desk, Once } from '../../backend/writes'
import { orders } from '../../campus/orders/orders'
import { moveStock, resumeMovements, type Movement } from '../../campus/orders/stock'
import { isPaid } from './rules'
import type { OrderWithLines } from './tables'
import { payableOf } from './together'

// A cancelled order returns its goods to the stock, even if the response to the cancellation got lost.

export function returnOf(order: OrderWithLines): Movement {
  const payable = payableOf(order)
  const is_parent = payable === order ? '否' : '是'
  return { order_id: payable.id, is_parent, io_mode: '退单', order_details_code: '' }
}

export const closingOnce = ({ api }: Desk, movement: Movement): Once => ({
  what: `cancellation of order ${textOf(movement.order_id)}`,
  note: { movement },
  find: () => findDue(api, movement),
})

const isClosed = ({ order_status }: OrderWithLines) => order_status === '关闭'
/** Also true for a paid order that was closed later, because everything was returned. */
const wasPaid = (order: OrderWithLines) => isPaid(order) || order.pay_status === '是'

/** Sends the stock movements that earlier payments and cancellations still lack, even if their response got lost. */
export async function resumeStock(app: Desk): Promise<void> {
  await resumeMovements(app)
  await app.attempts.resume(
    ({ note, at }) => !!note?.movement && Date.now() - at > longPatience, // until then the response may still arrive
    async ({ note }) => {
      const found = await findDue(app.api, note!.movement)
      if (typeof found === 'object') await moveStock(app, note!.movement)
      return found
    },
  )
}

/** Returns whether the movement is due: its order was paid, or closed. */
const findDue = (api: Api, { order_id, io_mode }: Movement) =>
  findStored(
    api,
    reading(orders, [eq('id', order_id)]),
    ([order]) => order && (io_mode === '退单' ? isClosed : wasPaid)(order),
  )
