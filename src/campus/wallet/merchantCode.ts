import { sameErrand } from '../../backend/attempts'
import type { Lost } from '../../backend/finding'
import { morePatience } from '../../backend/http'
import { adding, type Row } from '../../backend/records'
import { anyTable } from '../../backend/tables'
import { noAnswerToRead, noAnswerToWrite, write, type Once, type Send } from '../../backend/writes'
import { findOrder } from '../orders/lostOrder'
import { orders } from '../orders/orders'
import { order_Payment, readOrder, untilAsked } from './payment'
import { codeOf, orderName, type Till } from './till'

/** Pays a merchant the amount that the merchant's scanned code contains. */
export async function userQrcodePay(app: Till, merchant_code: string, amount: string | number) {
  const { api, attempts, notebook } = app
  const { session } = notebook
  const code = codeOf(merchant_code, amount)
  // After this time, the same code and amount are a new purchase, such as the next lunch.
  const unclear = await notebook.find(({ note, at }) => note?.code === code && Date.now() - at < sameErrand)
  const readEarlier = async (isWanted: () => boolean) => {
    const order = await readOrder(app, unclear!.note!)
    if (!order && isWanted()) api.presentToast(noAnswerToRead)
    return order
  }
  const earlier = unclear && (await untilAsked(app, readEarlier))
  if (unclear && !earlier) return

  // After an unclear payment the same order is paid, or found to be paid, unless it was closed since.
  const isOpen = !!earlier?.id && earlier.order_status !== '关闭'
  const orderId = isOpen ? earlier.id : await placeOrder(app, merchant_code, amount)
  if (!orderId) return
  await order_Payment(app, { app_id: '020', orderId })
  // If the order is still unpaid, for whatever reason, the user's next scan pays it instead of a new one. The note must
  // not reach another user who has signed in meanwhile.
  const what = orderName(orderId)
  if (session === notebook.session && !attempts.hasMade(what) && !(await notebook.find(what)))
    await notebook.put({ what, note: { orderId, code }, until: Date.now() + sameErrand })
}

async function placeOrder(app: Till, merchant_code: string, amount: string | number): Promise<unknown> {
  const { api, stored } = app
  const user_number = await stored.get('user_number')
  const order: Row = {
    merchant_code,
    total_amount: amount,
    discount_amount: 0,
    kd_discount_amount: 0,
    order_amount: amount,
    pay_method: '现场收费',
    delivery_mode: '堂食',
    delivery_fee: 0,
    pack_charge: 0,
    pay_uid: user_number,
    delivery_room_code: '',
    delivery_address: '',
    receive_name: '',
    contact_way: '',
    delivery_volume: 0,
    delivery_weight: 0,
    order_status: '待付款',
    is_parent: '否',
    create_user: user_number,
  }
  const known = { create_user: user_number, merchant_code, pay_method: order.pay_method }
  const query = { ...adding(anyTable(orders), [order]), condition: [] }
  let isGivenUp = false
  const whileWanted = async <Result>(work: () => Promise<Result>) => {
    const end = isGivenUp ? undefined : await untilAsked(app, async () => ({ result: await work() }))
    isGivenUp = !end
    return end?.result
  }
  const find = async (lost: Lost) => {
    const found = await whileWanted(() => findOrder(api, orders, known, amount, lost))
    if (isGivenUp) return 'unclear' // the next scan looks for the order
    return typeof found === 'object' ? found : 'absent' // no need to ask the user: a duplicate order takes no money
  }
  const place: Send = async (remember) => {
    if (isGivenUp) return undefined // the user cancelled during the search for an earlier order
    await remember()
    return whileWanted(() => api.post(query, morePatience))
  }
  const kind = `order by code ${codeOf(merchant_code, amount)}`
  const once: Once = { kind, table: orders, find, inSilence: true }
  const { isStored, answer } = await write(app, place, {
    once,
    silenceTip: () => (isGivenUp ? '' : noAnswerToWrite),
  })
  const id = answer?.ids?.[0]?.id
  if (isStored && !id) api.presentToast(answer?.resultMessage || '操作失败')
  return id
}
