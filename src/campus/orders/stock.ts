import { week } from '../../backend/attempts'
import { findStored, over, type Finding } from '../../backend/finding'
import { longPatience } from '../../backend/http'
import { adding, eq, reading, textOf } from '../../backend/records'
import type { Value } from '../../backend/tables'
import type { Desk } from '../../backend/writes'

// The goods of an order leave the shop's stock once it is paid, and come back when it is cancelled. This happens in the
// background, because the buyer's own task is done by then. Each movement stays in the notebook, the log of pending
// writes, until the server has it. The next order list that opens sends the lost ones again.

const stock = 'srv_rear_mall_goods_supply_number'
const due = 'stock movement '

export interface Movement {
  order_id: Value
  is_parent: '是' | '否'
  order_details_code: ''
  io_mode: '下单' | '退单'
}

/** Sends a movement once: an order list and a retry may both find out that a payment or cancellation has arrived. */
export async function moveStock(app: Desk, movement: Movement): Promise<void> {
  const what = `${due}${movement.io_mode} ${textOf(movement.order_id)}`
  if (app.attempts.hasMade(what)) return
  await app.attempts.begin({ what, note: { ...movement } }, () => send(app, movement))
}

/**
 * Sends the movements that the server doesn't have. If the server refuses the read that checks this, the movement is
 * dropped: a missing one is better than a duplicate. If there is no response, the next order list tries again.
 */
export const resumeMovements = (app: Desk) =>
  app.attempts.resume(
    ({ what }) => what.startsWith(due),
    async ({ at, note }) => {
      if (Date.now() - at > week) return over // after a week of failures, give up
      const movement = note as Movement
      const stored = [eq('order_id', movement.order_id), eq('io_mode', movement.io_mode)]
      const found = await findStored(app.api, reading(stock, stored))
      return found === 'absent' ? send(app, movement) : found && over
    },
  )

async function send({ api }: Desk, movement: Movement): Promise<Finding> {
  const answer = await api.post(adding(stock, [movement]), longPatience)
  return answer?.state === 'SUCCESS' ? { answer } : undefined
}
