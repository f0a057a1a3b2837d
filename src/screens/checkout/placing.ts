import type { Attempt, Finding } from '../../backend/attempts'
import { deleting, oneOf, type Query, type Response, type Row } from '../../backend/records'
import type { Services } from '../../backend/services'
import { write } from '../../backend/writes'
import { findOrder } from '../../campus/orders/lostOrder'
import { orders } from '../../campus/orders/orders'
import { cart } from './requests'

/**
 * Orders these cart lines once and takes them out of the cart. An order is known by its lines, also when others have
 * joined them in the cart since its answer got lost: it then stands in, and the others stay. Gives the answer that
 * names the order; otherwise the user has been told why there is none.
 */
export async function placeOrder(
  app: Services,
  query: Query,
  lines: string[],
): Promise<Response | undefined> {
  const { api, attempts } = app
  const [{ create_user, merchant_code, pay_method, order_amount }] = query.data as [Row]
  const note = { lines, known: { create_user, merchant_code, pay_method }, order_amount }
  const isSame = (attempt: Attempt) => lines.some((id) => attempt.note?.lines?.includes(id))
  const earlier = await attempts.earlier(isSame)
  const what = earlier?.what ?? `order of ${lines}`
  const before = attempts.lastAnswer(what)
  if (!earlier && before?.state === 'SUCCESS') return before // ordered from another checkout that was open too
  let ordered = note

  async function find(attempt: Attempt): Promise<Finding<Response>> {
    const { orderId, ...lost } = attempt.note as typeof note & Row
    const made: Response = { state: 'SUCCESS', ids: [{ id: orderId }] }
    const found = orderId
      ? { answer: made }
      : await findOrder(api, orders, lost.known, lost.order_amount, attempt)
    if (typeof found === 'object') ordered = lost
    return found
  }
  const { isStored, answer } = await write(app, query, {
    successBy: 'state',
    refusalTip: '提交订单失败',
    once: { what, note, find, silence: '没有收到答复，请先查看我的订单' },
  })
  if (!isStored) return undefined

  api.presentToast('下单成功!')
  // Until the cart has let go of them, the same lines would be ordered again.
  await attempts.remember(what, { ...ordered, orderId: answer!.ids?.[0]?.id })
  const isOut = await api.post(deleting(cart, [oneOf('id', ordered.lines.join())]))
  if (isOut) await attempts.settle(what)
  app.events.publish('to_mall_cartInfolist_refresh')
  return answer
}
