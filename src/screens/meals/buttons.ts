import type { MealOrder } from '../../campus/canteen/tables'
import type { walletOf } from '../../campus/wallet/service'

// Which actions the card of an order offers, in each of the three lists.

export function customerButtons(
  { order_no, order_status, back_status }: MealOrder,
  wallet: Pick<ReturnType<typeof walletOf>, 'hasPaid'>,
): string[] {
  switch (order_status) {
    case '待付款':
      return wallet.hasPaid(order_no) ? [] : ['cancelOrderTip', '_orderPay']
    case '待领餐':
      return ['toPickupCode', 'uporItem', ...(back_status === '待退单' ? [] : ['upOutOrItem'])]
    case '待评价':
      return ['toAppraise']
    case '关闭':
      return ['deleteOrderTip']
    default:
      return []
  }
}

export function merchantButtons({ order_status }: MealOrder): string[] {
  switch (order_status) {
    case '待付款':
      return ['caOrderTip']
    case '已付款':
    case '待制作':
      return ['zuoOrItem', 'upOutOrItem']
    case '待领餐':
      return ['upOutOrItem']
    default:
      return []
  }
}

export function refundButtons({ back_status }: MealOrder): string[] {
  return back_status === '待退单' ? ['okBasicTip', 'noBasicTip'] : []
}
