import { untold } from '../../backend/Fact'
import { adding, changing, eq, reading } from '../../backend/records'
import { Batch } from '../../backend/Batch'
import { write } from '../../backend/writes'
import { Appraisal, unscored } from '../../campus/goods/Appraisal'
import { orderLines, orders } from '../../campus/orders/orders'
import { isGift } from './rules'

/** Stars and comments for the goods and the shop of one order. */
export class GoodsAppraise extends Appraisal {
  readonly order = this.navParams.get('order_code')
  readonly ofOrder = [eq('order_code', this.order)]
  readonly stored = new Batch(this.app.notebook, `appraisal of ${this.order}`)
  lines = this.shows(() => this.readOfOrder(reading(orderLines, this.ofOrder)), {
    as: unscored,
    tells: untold,
  })

  get goods() {
    return this.lines.value?.filter((line) => !isGift(line)) ?? []
  }

  protected async sendAll(): Promise<boolean> {
    const both = {
      order_code: this.order,
      // An order that was paid on the spot has no lines.
      merchant_code: (this.lines.value?.[0] ?? this.navParams.data).merchant_code,
      is_anonymous: this.anonymous,
    }
    const shop = { service_score: this.star1, health_score: this.star2, speed_score: this.star3 }
    const goods = this.goods.map(({ goods_code, starcore, starval, order_details_code }) => ({
      ...both,
      goods_code,
      goods_score: starcore,
      goods_comment: starval,
      order_details_code,
    }))
    const change = (name: string, service: typeof orders | typeof orderLines, columns: object) =>
      this.stored.take(name, () => write(this.app, changing(service, this.ofOrder, columns)))

    // The order is completed last: until then it stays in the list of orders to be scored. If there are no goods, the
    // server may refuse the empty list of scores, which doesn't matter.
    const areScored =
      (await this.addOnce('shop', adding('srv_rear_mall_evaluated_merchant', [{ ...both, ...shop }]))) &&
      ((await this.addOnce('goods', adding('srv_rear_mall_evaluated_goods', goods))) || !goods.length)
    if (!areScored) return false
    const successes = await Promise.all([
      change('order', orders, { order_status: '已完成' }),
      change('lines', orderLines, { state: '完成' }),
    ])
    return successes.every(Boolean)
  }
}
