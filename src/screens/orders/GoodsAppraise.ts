import { adding, changing, eq, reading, type Query } from '../../backend/records'
import { Steps } from '../../backend/steps'
import { write } from '../../backend/writes'
import { orderLines, orders } from '../../campus/orders/orders'
import { Screen } from '../../ui/screen/Screen'
import type { Scored } from '../../campus/goods/tables'
import type { OrderLine } from '../../campus/orders/tables'
import { isGift } from './rules'

type Write = 'shop' | 'goods' | 'order' | 'lines'

/** Stars and comments for the goods and the shop of one order. A score of 0 means that no star was tapped. */
export class GoodsAppraise extends Screen {
  dishlist: (OrderLine & Scored)[] = []
  star1 = 0
  star2 = 0
  star3 = 0
  anonymous: '是' | '否' = '否'
  readonly order = this.navParams.get('order_code')
  /** A further submission leaves out what is stored, so that neither shop nor goods are scored twice. */
  stored = new Steps(this.app.attempts, `appraisal of ${this.order}`)
  private merchant_no = ''

  override ionViewDidLoad() {
    if (this.order) void this.showOnceRead(() => this.selectdetail())
    else this.api.presentToast('无法获取订单详情，请联系管理员')
  }

  private async selectdetail(): Promise<boolean> {
    await this.stored.resume()
    const answer = await this.api.post(reading(orderLines, [eq('order_code', this.order)]))
    if (!answer?.data) {
      this.api.mention(answer?.resultMessage)
      return false
    }
    // An order that was paid on the spot has no lines.
    this.merchant_no = (answer.data[0] ?? this.navParams.data).merchant_code
    this.dishlist = answer.data
      .filter((line) => !isGift(line))
      .map((line) => ({ ...line, starcore: 0, starval: '' }))
    return true
  }

  async addmevalute() {
    if (!this.order || this.awaited || this.isSending) return
    const isDone = await this.whileSending(this.app.stage.whileLoading(this.sendAll(), '提交中...'))
    if (isDone) await this.leave('评论成功！')
  }

  private async sendAll(): Promise<boolean> {
    if (!(await this.send('shop', this.shopEvaluation()))) return false
    const ofOrder = [eq('order_code', this.order)]
    const successes = await Promise.all([
      this.send('goods', this.goodsEvaluations()),
      this.send('order', changing(orders, ofOrder, { order_status: '已完成' })),
      this.send('lines', changing(orderLines, ofOrder, { state: '完成' })),
    ])
    if (!successes.every(Boolean)) return false
    await this.stored.finish()
    return true
  }

  private send(name: Write, query: Query): Promise<boolean> {
    const once = name === 'shop' || name === 'goods' ? { what: `${name} of ${this.order}` } : undefined
    return this.stored.take(name, () => write(this.app, query, { successBy: 'state', once }))
  }

  private shopEvaluation(): Query {
    return adding('srv_rear_mall_evaluated_merchant', [
      {
        order_code: this.order,
        merchant_code: this.merchant_no,
        service_score: this.star1,
        is_anonymous: this.anonymous,
        health_score: this.star2,
        speed_score: this.star3,
      },
    ])
  }

  private goodsEvaluations(): Query {
    const rows = this.dishlist.map(({ goods_code, starcore, starval, order_details_code }) => ({
      order_code: this.order,
      merchant_code: this.merchant_no,
      is_anonymous: this.anonymous,
      goods_code,
      goods_score: starcore,
      goods_comment: starval,
      order_details_code,
    }))
    return adding('srv_rear_mall_evaluated_goods', rows)
  }
}
