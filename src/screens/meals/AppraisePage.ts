import { firstRow } from '../../backend/Fact'
import { adding, eq, reading } from '../../backend/records'
import { Batch } from '../../backend/Batch'
import { Appraisal, unscored } from '../../campus/goods/Appraisal'

/** The customer's stars and comments for each dish of an order, and for its stall. */
export class AppraisePage extends Appraisal {
  readonly order = this.navParams.get('order_no')
  readonly ofOrder = [eq('order_no', this.order)]
  readonly stored = new Batch(this.app.notebook, `meal appraisal of ${this.order}`)
  /** The order itself, which names its stall. */
  head = this.shows(() => this.readOfOrder(reading('srv_rear_order_info_basic', this.ofOrder)), {
    as: firstRow,
    tells: { empty: '无订单信息，详情请联系管理员' },
  })
  lines = this.shows(() => this.readOfOrder(reading('srv_rear_order_info_details', this.ofOrder)), {
    as: unscored,
    tells: { empty: '' },
  })

  protected async sendAll(): Promise<boolean> {
    const both = {
      order_no: this.order,
      merchant_no: this.head.value?.merchant_no,
      is_anonymous: this.anonymous,
    }
    const stall = { service_score: this.star1, health_score: this.star2, speed_score: this.star3 }
    const dishes = this.lines.value!.map(({ id, dish_no, starcore, starval }) => ({
      ...both,
      dish_no,
      dish_score: starcore,
      dish_comment: starval,
      order_detail_id: id,
    }))
    // The stall's scores are sent last: they complete the order, which can't be scored after that.
    return (
      (await this.addOnce('dishes', adding('srv_rear_order_merchant_dish_evaluated', dishes))) &&
      (await this.addOnce('stall', adding('srv_rear_order_merchant_evaluated', [{ ...both, ...stall }])))
    )
  }
}
