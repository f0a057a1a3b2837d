import { deleting, oneOf, type Query, type Response, type Row } from '../../backend/records'
import type { Services } from '../../backend/services'
import { write } from '../../backend/writes'
import { findOrder } from '../../campus/orders/lostOrder'
import { orders } from '../../campus/orders/orders'
import { cart } from './requests'

/**
 * Orders these cart lines once and removes them from the cart. Returns the response with the order id, or undefined
 * after telling the user why there is no order. `chosen` holds all that the user has chosen; a repeated order is
 * recognised by it.
 */
export async function placeOrder(
  app: Services,
  query: Query,
  lines: string[],
  chosen: unknown = lines,
): Promise<Response | undefined> {
  const { api, events } = app
  const [{ create_user, merchant_code, pay_method, order_amount }] = query.data as [Row]
  const { isStored, answer } = await write(app, query, {
    refusalTip: '提交订单失败',
    once: {
      kind: `order at ${merchant_code}`,
      entered: chosen,
      note: { known: { create_user, merchant_code, pay_method }, order_amount },
      find: (attempt) => findOrder(api, orders, attempt.note!.known, attempt.note!.order_amount, attempt),
    },
    silenceTip: '没有收到答复，请先查看我的订单',
    // Keeps the response, so that a repeat finds this order. The cart still shows the lines if their deletion fails.
    keepsAnswer: () => true,
  })
  if (!isStored) return undefined

  api.presentToast('下单成功!')
  await api.post(deleting(cart, [oneOf('id', lines.join())]))
  events.publish('to_mall_cartInfolist_refresh')
  return answer
}
