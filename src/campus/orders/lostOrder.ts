import type { Api } from '../../backend/api'
import { lostRow, mayBeRecent, type Finding, type Lost } from '../../backend/finding'
import { yuanOf } from '../../backend/money'
import { desc, eq, reading, textOf, type Row } from '../../backend/records'
import { anyTable } from '../../backend/tables'

/**
 * Looks for an order whose response was lost, among the buyer's newest orders of the same amount at this merchant. Only
 * an unpaid order counts as the lost one: a paid one may be an earlier purchase. `known` holds the columns that name
 * the buyer, the merchant and the payment method.
 */
export async function findOrder(
  api: Api,
  service: 'srv_rear_mall_order_basic' | 'srv_rear_order_info_basic',
  known: Row,
  order_amount: unknown,
  attempt: Lost,
): Promise<Finding> {
  const where = Object.entries(known).map(([column, value]) => eq(column, value))
  if (!where.every(({ value }) => textOf(value))) return 'unclear'
  const answer = await api.select(
    reading(anyTable(service), where, {
      page: { pageNo: 1, rownumber: 10 },
      order: [desc('create_time')],
    }),
  )
  if (!answer) return undefined
  if (!answer.data || answer.state === 'FAILURE') return 'unclear'
  const equal = answer.data
    .filter((row) => !attempt.isOfAnother(row) && row.order_status !== '关闭')
    .filter((row) => yuanOf(row.order_amount) === yuanOf(order_amount))
    .filter((row) => !row.create_time || mayBeRecent(row, attempt.at))
  const unpaid = equal.filter(({ order_status }) => order_status === '待付款')
  const found = lostRow(unpaid, known, attempt)
  if (typeof found === 'object') return { answer: { state: 'SUCCESS', ids: [{ id: found.answer.id }] } }
  return equal.length ? 'unclear' : 'absent'
}
