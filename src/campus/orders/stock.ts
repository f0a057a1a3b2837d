import { findStored } from '../../backend/finding'
import { longPatience } from '../../backend/http'
import { adding, eq, reading, textOf } from '../../backend/records'
import type { Desk } from '../../backend/writes'

// The goods of an order leave the shop's stock once it is paid, and come back when it is cancelled. By then the buyer
// has what he wanted, so nobody waits for it or is asked: each movement is noted until the school has it, and the next
// list of orders sends what got lost.

const stock = 'srv_rear_mall_goods_supply_number'
const due = 'stock movement '
/** What the school has not taken by then it never will. */
const week = 7 * 24 * 60 * 60 * 1000

export interface Movement {
  order_id: string | number
  is_parent: '是' | '否'
  order_details_code: ''
  io_mode: '下单' | '退单'
}

const underWay = new Set<string>()

export async function moveStock(app: Desk, movement: Movement): Promise<void> {
  const what = `${due}${movement.io_mode} ${textOf(movement.order_id)}`
  await alone(what, () =>
    Promise.all([app.notebook.write(what, { ...movement }, Date.now() + week), send(app, what, movement)]),
  )
}

/** Sends the movements that the school doesn't have. One of which nothing can tell is better missing than made twice. */
export async function moveLostStock(app: Desk): Promise<void> {
  const { api, notebook } = app
  for (const { what, note } of await notebook.entries()) {
    if (!what.startsWith(due)) continue
    const movement = note as Movement
    const stored = reading(stock, [eq('order_id', movement.order_id), eq('io_mode', movement.io_mode)])
    await alone(what, async () => {
      const found = await findStored(api, stored)
      if (found === 'absent') await send(app, what, movement)
      else if (found) await notebook.strike(what)
    })
  }
}

async function send({ api, notebook }: Desk, what: string, movement: Movement) {
  const answer = await api.post(adding(stock, [movement]), longPatience)
  if (answer?.state === 'SUCCESS') await notebook.strike(what)
}

/** A list that opens meanwhile leaves the movement alone. */
async function alone(what: string, work: () => Promise<unknown>) {
  if (underWay.has(what)) return
  underWay.add(what)
  await work().finally(() => underWay.delete(what))
}
