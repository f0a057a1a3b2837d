import type { Api } from '../../backend/api'
import type { Attempt, Finding } from '../../backend/attempts'
import { lostRow } from '../../backend/lostRow'
import { desc, eq, reading, type Response, type Row } from '../../backend/records'
import { yuanOf } from '../wallet/amounts'
import { orders } from './orders'

/**
 * What an order without an answer has left among the buyer's newest at this merchant, of the same amount. Only one
 * that still waits for its payment stands in for it: a paid one may be the order before.
 */
export async function findOrder(
  api: Api,
  { create_user, merchant_code, order_amount }: Row,
  attempt: Attempt,
): Promise<Finding<Response>> {
  const answer = await api.select(
    reading(orders, [eq('create_user', create_user), eq('merchant_code', merchant_code)], {
      page: { pageNo: 1, rownumber: 10 },
      order: [desc('create_time')],
    }),
  )
  if (!answer) return undefined
  if (!answer.data || answer.state === 'FAILURE') return 'unclear'
  const equal = answer.data.filter(
    (row) => row.order_status !== '关闭' && yuanOf(row.order_amount) === yuanOf(order_amount),
  )
  const unpaid = equal.filter(({ order_status }) => order_status === '待付款')
  const found = lostRow(unpaid, { merchant_code }, attempt)
  if (typeof found === 'object') return { answer: { state: 'SUCCESS', ids: [{ id: found.answer.id }] } }
  return equal.length ? 'unclear' : 'absent'
}
