// The types and helpers that all payment code shares.
import { yuanOf } from '../../backend/money'
import { isUnset, type Row } from '../../backend/records'
import type { Services } from '../../backend/services'
import type { Value } from '../../backend/tables'

declare module '../../backend/events' {
  interface Events {
    to_wallet_confirm_pay: Row
    to_newcap_pay_loading: void
    to_update_balance: void
  }
}

/** What a screen asks the wallet to pay. */
export type PayArg =
  /** An order of the shop by its `id`, or one of the canteen by its number. */
  | { app_id: '020'; orderId: Value }
  | { app_id: '020'; order_no: Value }
  | { app_id: 'ele_meter' | 'hot_meter' | 'cold_meter'; meterNo: Value; order_amount: number | string }
  | { app_id: 'newcapec_account'; order_amount: number }

/** What is being paid: the row of an order, or the top-up that was asked for. */
export interface OrderInfo extends Row {
  app_id: string
  order_amount?: number | string
  /** An order of the canteen, not of the shop. */
  isMeal?: boolean
  /** The payment was sent but got no answer: the money may or may not have been taken. */
  isUnanswered?: true
  /** Something that the payment needs, such as a trade key, is missing. The user was told, and not asked to pay. */
  isUnprepared?: true
}

/** What the caller does when a payment has ended, paid or not. */
export type PaymentEnded = (result: Row) => unknown

/** The services that payments use; `app` of every screen has them all. */
export type Till = Pick<
  Services,
  'api' | 'attempts' | 'notebook' | 'device' | 'events' | 'stage' | 'stored' | 'users'
>

/** Returns the `order_id` of a payment: the number of a canteen order, because a shop order may have the same `id`. */
export function orderIdOf(order: OrderInfo): string | number {
  return order.isMeal ? order.order_no : order.id
}

/** Returns the name under which the notebook, the log of pending writes, keeps the payment of an order. */
export const orderName = (id: unknown) => `order ${id}`
/**
 * Returns the notebook's name for an order that was paid through WeChat. The entry stays for a week, because WeChat
 * notifies the school later, perhaps after a restart of the app.
 */
export const paidByWechat = (id: unknown) => `${orderName(id)} paid by WeChat`

/** Returns "订单已支付" if the order was paid, even if its row still says unpaid. It can't be paid or cancelled then. */
export async function noticeIfPaid({ attempts, notebook }: Till, id: unknown): Promise<string | undefined> {
  const isPaid = attempts.hasMade(orderName(id)) || (await notebook.find(paidByWechat(id)))
  return isPaid ? '订单已支付' : undefined
}

/** Returns a key for the merchant and the amount that a scanned code names. */
export const codeOf = (merchant_code: unknown, amount: unknown) => `${merchant_code} ${yuanOf(amount)}`

/**
 * Returns the outcome of a payment, a transfer or a top-up. Only a refusal or a `resultCode` says what became of the
 * money: a `state` of "SUCCESS" without a code leaves that open. `codes` are the codes of a successful payment.
 */
export function outcomeOf(
  { state, resultCode }: Row,
  codes = ['0', 'SUCCESS'],
): 'paid' | 'password' | 'refused' | 'unclear' {
  const code = String(resultCode)
  if (['10', '11'].includes(code)) return 'password' // the password was refused, or is required after all
  if (state === 'FAILURE') return 'refused'
  if (codes.includes(code)) return 'paid'
  return isUnset(resultCode) || code === 'SUCCESS' ? 'unclear' : 'refused'
}

/** Returns whether money was taken; undefined if the answer doesn't say. */
export function tookMoney(answer: Row, codes?: string[]): boolean | undefined {
  const outcome = outcomeOf(answer, codes)
  return outcome === 'unclear' ? undefined : outcome === 'paid'
}

/** The result of a payment through WeChat, and of one whose response was lost but whose order turns out to be paid. */
export const paid = { state: 'SUCCESS', resultCode: '0', resultMessage: '支付成功' } as const
/** No money was taken, and the user knows why. */
export const unpaid = { state: 'FAILURE' } as const

export const isPaid = (result: Row | undefined) => !!result && outcomeOf(result) === 'paid'
