import type { Api } from '../../backend/api'
import { changing, eq, readingOne, textOf } from '../../backend/records'
import type { Stored } from '../../backend/stored'
import type { Value } from '../../backend/tables'
import { NewDate } from '../../backend/times'
import { noAnswerToWrite } from '../../backend/writes'

/** The pickup of canteen meals. */
export class OrderService {
  constructor(
    private api: Api,
    private stored: Stored,
  ) {}

  /** Hands over a meal after a merchant has scanned the guest's pickup code. */
  async scanGetMealOrder(order_no: string): Promise<void> {
    const order = await this.api.post(readingOne('srv_rear_order_info_basic', [eq('order_no', order_no)]))
    if (!order || order.state === 'FAILURE' || !Object.keys(order).length) {
      return this.api.presentToast(order?.resultMessage || '订单信息异常,请稍候再试!')
    }

    const merchant = await this.stored.get('user_number')
    if (!merchant || merchant !== String(order.merchant_no)) {
      return this.api.presentToast('请确认您是否为当前订单的商家!')
    }
    // Anybody can create a code with this text, so the code alone doesn't prove that the meal is paid for.
    if (['待付款', '关闭', '已退单'].includes(textOf(order.order_status))) {
      return this.api.presentToast(`订单状态:${order.order_status},不能领餐`)
    }
    // Otherwise, one code would be good for several meals.
    if (['待评价', '已完成'].includes(textOf(order.order_status))) {
      return this.api.presentToast(`这份餐已经领取 ${textOf(order.withdrawal_time)}`.trim())
    }
    await this.updaeLingCanStatus(order_no)
  }

  /** Marks the order as picked up. Returns true if the server has stored that. */
  async updaeLingCanStatus(order_no: Value): Promise<boolean> {
    const answer = await this.api.post(
      changing('srv_rear_order_info_basic', [eq('order_no', order_no)], {
        order_status: '待评价',
        withdrawal_time: NewDate(2),
      }),
    )
    const isDone = answer?.state === 'SUCCESS'
    const failure = answer ? answer.resultMessage || '领餐失败!' : noAnswerToWrite
    this.api.presentToast(isDone ? '领餐成功!' : failure)
    return isDone
  }
}
