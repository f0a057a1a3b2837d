import { textOf } from '../../backend/records'
import type { MealOrder } from '../../campus/canteen/tables'
import type { walletOf } from '../../campus/wallet/service'

// The buttons on the card of an order, in each of the three lists.

/** A payment by QR code contains no dishes, so there is nothing to cook. */
export const isByCode = ({ pay_method }: MealOrder) => pay_method === '扫码支付'

export function customerButtons(
  { order_no, order_status, back_status }: MealOrder,
  wallet: Pick<ReturnType<typeof walletOf>, 'hasPaid'>,
): string[] {
  const buttons: Record<string, string[]> = {
    待付款: wallet.hasPaid(order_no) ? [] : ['cancelOrderTip', '_orderPay'],
    待领餐: ['toPickupCode', 'uporItem', ...(back_status === '待退单' ? [] : ['upOutOrItem'])],
    待评价: ['toAppraise'],
    关闭: ['deleteOrderTip'],
  }
  return buttons[textOf(order_status)] ?? []
}

const ofMerchant: Record<string, string[]> = {
  待付款: ['caOrderTip'],
  已付款: ['zuoOrItem', 'upOutOrItem'],
  待制作: ['zuoOrItem', 'upOutOrItem'],
  待领餐: ['upOutOrItem'],
}
export const merchantButtons = (order: MealOrder): string[] =>
  (ofMerchant[textOf(order.order_status)] ?? []).filter((button) => {
    if (button === 'zuoOrItem') return !isByCode(order)
    return button !== 'upOutOrItem' || order.back_status !== '待退单'
  })

export const refundButtons = ({ back_status }: MealOrder): string[] =>
  back_status === '待退单' ? ['okBasicTip', 'noBasicTip'] : []
