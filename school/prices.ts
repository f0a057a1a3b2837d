// What an order in the shop costs, in fen. The school believes no amount that a phone sends.
import { goodsOf, merchantOf, packChargeOf, variantOf } from './mall'
import { Refusal, type Row } from './query'
import type { School } from './school'

export const fen = (yuan: unknown) => Math.round(Number(yuan) * 100)

/**
 * Returns the amount to pay for an order: for its goods, or for the `parts` that several merchants deliver. Refuses it if the
 * app has calculated another price.
 */
export function amountOf(order: Row, bought: Row[], parts: Row[], school: School): number {
  const packets = fen(order.kd_discount_amount ?? 0) + (parts.length ? 0 : fen(order.discount_amount ?? 0))
  if (!(packets >= 0)) throw new Refusal('红包金额有误')
  const sumOf = (rows: Row[], column: string) => rows.reduce((sum, row) => sum + fen(row[column]), 0)
  const costs = bought.map((line) => priceOf(school, line, order.merchant_code) * Number(line.number))
  const total = parts.length ? sumOf(parts, 'total_amount') : costs.reduce((sum, cost) => sum + cost, 0)
  if (fen(order.total_amount) !== total) throw new Refusal('订单金额有误，请重新结算')
  // The amounts of the parts are checked when they are added themselves.
  const due = parts.length ? sumOf(parts, 'order_amount') : total + feesOf(school, order, bought)
  return Math.max(due - packets, 0)
}

/** Returns the price of one piece. Refuses goods that the seller doesn't offer in this way. */
export function priceOf(school: School, line: Row, seller: unknown): number {
  const { delivery_mode = '自取', number } = line
  const goods = goodsOf(school, line.goods_code)
  const variant = variantOf(school, line)
  if (!goods || goods.merchant_code !== seller) throw new Refusal('商品不存在')
  if (variant === goods && goods.is_optional_property === '是') throw new Refusal('请选择商品规格')
  const modes = String(goods.delivery_mode).split(',')
  if (!modes.includes(String(delivery_mode))) throw new Refusal('请选择配送方式')
  if (!(Number(number) > 0 && Number.isInteger(Number(number)))) throw new Refusal('商品数量有误')
  return fen(variant!.price)
}

/** Returns the fees for delivery and packing. */
function feesOf(school: School, { merchant_code }: Row, bought: Row[]): number {
  const has = (...modes: string[]) => bought.some((line) => modes.includes(String(line.delivery_mode)))
  const delivery = has('配送') ? fen(merchantOf(school, merchant_code)?.delivery_fee ?? 0) : 0
  const packed = bought.map((line) => ({ ...goodsOf(school, line.goods_code), number: line.number }) as Row)
  return delivery + (has('配送', '自取') ? fen(packChargeOf(packed)) : 0)
}
