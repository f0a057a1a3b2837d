import { week } from '../../backend/attempts'
import { findStored, over, type Finding } from '../../backend/finding'
import { longPatience } from '../../backend/http'
import { adding, eq, reading, textOf } from '../../backend/records'
import type { Desk } from '../../backend/writes'

// The goods of an order leave the shop's stock once it is paid, and come back when it is cancelled. By then the buyer
// has what he wanted, so nobody waits for it or is asked: each movement is noted until the school has it, and the next
// list of orders sends what got lost.

const stock = 'srv_rear_mall_goods_supply_number'
const due = 'stock movement '

export interface Movement {
  order_id: string | number
  is_parent: '是' | '否'
  order_details_code: ''
  io_mode: '下单' | '退单'
}

/** Once: a list and a further try may both learn that a payment or a cancellation has arrived late. */
export async function moveStock(app: Desk, movement: Movement): Promise<void> {
  const what = `${due}${movement.io_mode} ${textOf(movement.order_id)}`
  if (app.attempts.hasMade(what)) return
  await app.attempts.begin({ what, note: { ...movement } }, () => send(app, movement))
}

/** Sends the movements that the school doesn't have. One of which nothing can tell is better missing than made twice. */
export const resumeMovements = (app: Desk) =>
  app.attempts.resume(
    ({ what }) => what.startsWith(due),
    async ({ at, note }) => {
      if (Date.now() - at > week) return over // what the school has not taken by then it never will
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
