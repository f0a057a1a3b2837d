// The types and helpers that all payment code shares.
import { yuanOf } from '../../backend/money'
import { isUnset, type Row } from '../../backend/records'
import type { Services } from '../../backend/services'

declare module '../../backend/events' {
  interface Events {
    to_wallet_confirm_pay: Row
    to_newcap_pay_loading: void
    to_update_balance: void
  }
}

/** What a screen asks the wallet to pay. */
export type PayArg =
  /** An order of the shop by its row, or one of the canteen by its number. */
  | { app_id: '020'; orderId: string | number }
  | { app_id: '020'; order_no: string }
  | { app_id: 'ele_meter' | 'hot_meter' | 'cold_meter'; meterNo: string; order_amount: number | string }
  | { app_id: 'newcapec_account'; order_amount: number }

/** What is being paid: the row of an order, or the top-up that was asked for. */
export interface OrderInfo extends Row {
  app_id: string
  order_amount?: number | string
  /** An order of the canteen, not of the shop. */
  isMeal?: boolean
  /** The payment was sent but got no answer: the money may or may not have been taken. */
  isUnanswered?: true
  /** What a payment needs, such as the account, could not be had, and the user knows why. He was asked for nothing. */
  isUnprepared?: true
}

/** What the caller does when a payment has ended, paid or not. */
export type PaymentEnded = (result: Row) => unknown

/** The services that payments use; `app` of every screen has them all. */
export type Till = Pick<
  Services,
  'api' | 'attempts' | 'notebook' | 'device' | 'events' | 'stage' | 'stored' | 'users'
>

/** The `order_id` of a payment. A canteen order goes by its number: its `id` may also be a shop order's. */
export function orderIdOf(order: OrderInfo): string | number {
  return order.isMeal ? order.order_no : order.id
}

/** What a person would call the same payment. */
export const orderName = (id: unknown) => `order ${id}`
/** Noted for a week, since the school hears of it from WeChat, perhaps after the app was started anew. */
export const paidByWechat = (id: unknown) => `${orderName(id)} paid by WeChat`

/** Why an order whose row still asks for money is neither paid nor cancelled. */
export async function noticeIfPaid({ attempts, notebook }: Till, id: unknown): Promise<string | undefined> {
  const isPaid = attempts.hasMade(orderName(id)) || (await notebook.find(paidByWechat(id)))
  return isPaid ? '订单已支付' : undefined
}

/** What a merchant's code asks for. */
export const codeOf = (merchant_code: unknown, amount: unknown) => `${merchant_code} ${yuanOf(amount)}`

/**
 * What the answer to a payment, a transfer or a top-up says. Only a refusal or a code tells what became of the money:
 * "SUCCESS" without one says neither that it was taken nor the opposite. `codes` are those that say it was.
 */
export function outcomeOf(
  { state, resultCode }: Row,
  codes = ['0', 'SUCCESS'],
): 'paid' | 'password' | 'refused' | 'unclear' {
  const code = String(resultCode)
  if (['10', '11'].includes(code)) return 'password' // refused, or asked for after all
  if (state === 'FAILURE') return 'refused'
  if (codes.includes(code)) return 'paid'
  return isUnset(resultCode) || code === 'SUCCESS' ? 'unclear' : 'refused'
}

/** Whether money was taken; nothing when the answer doesn't say. */
export function tookMoney(answer: Row, codes?: string[]): boolean | undefined {
  const outcome = outcomeOf(answer, codes)
  return outcome === 'unclear' ? undefined : outcome === 'paid'
}

/** Stands in for an answer that got lost, once the money is seen to be taken, and for WeChat's. */
export const paid = { state: 'SUCCESS', resultCode: '0', resultMessage: '支付成功' } as const
/** Nothing was taken, and the user knows why. */
export const unpaid = { state: 'FAILURE' } as const

export const isPaid = (result: Row | undefined) => !!result && outcomeOf(result) === 'paid'
