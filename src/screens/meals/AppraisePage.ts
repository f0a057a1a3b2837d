import { adding, eq, reading, type Query, type Row } from '../../backend/records'
import { Steps } from '../../backend/steps'
import { noAnswerToRead, write } from '../../backend/writes'
import { Screen } from '../../ui/screen/Screen'
import type { MealLine } from '../../campus/canteen/tables'
import type { Scored } from '../../campus/goods/tables'

/** The customer's stars and comments for each dish of an order, and for its stall. */
export class AppraisePage extends Screen {
  order: string = this.navParams.get('order_no') ?? ''
  merchant_name = ''
  merchant_no = ''
  /** Nothing until the lines were read. */
  dishlist?: (MealLine & Scored)[] = undefined
  /** Service, hygiene and speed. */
  star1 = 0
  star2 = 0
  star3 = 0
  anonymous = '否'
  /** After a failure of the dishes' rows, only those are sent again. */
  private stored = new Steps(this.app.attempts, `meal appraisal of ${this.order}`)

  get isStallScored(): boolean {
    return this.stored.has('stall')
  }

  get canSubmit(): boolean {
    return !!this.merchant_no && !!this.dishlist
  }

  override ionViewDidLoad() {
    if (this.order) void this.showOnceRead(() => this.load())
    else this.api.presentToast('无法获取订单详情，请联系管理员')
  }

  private async load(): Promise<boolean> {
    const [orders, lines] = await Promise.all([this.selectorder(), this.selectdetail(), this.stored.resume()])
    return !!orders && !!lines
  }

  private async selectorder() {
    const orders = await this.read(reading('srv_rear_order_info_basic', [eq('order_no', this.order)]))
    if (orders?.[0]) ({ merchant_name: this.merchant_name, merchant_no: this.merchant_no } = orders[0])
    else if (orders) this.api.mention('无订单信息，详情请联系管理员')
    return orders
  }

  private async selectdetail() {
    const lines = await this.read(reading('srv_rear_order_info_details', [eq('order_no', this.order)]))
    this.dishlist = lines?.map((line) => ({ ...line, starcore: 0, starval: '' }))
    return lines
  }

  private async read<Found extends Row>(query: Query<Found>): Promise<Found[] | undefined> {
    const answer = await this.api.post(query)
    if (!answer?.data) this.api.mention(answer?.resultMessage || noAnswerToRead)
    return answer?.data ?? undefined
  }

  async addmevalute(): Promise<void> {
    const sent = this.whileSending(this.submit())
    if (!(await this.app.stage.whileLoading(sent, '提交中...', { isDismissable: false }))) return
    this.api.presentToast('评论成功！')
    await this.close()
  }

  private async submit(): Promise<boolean> {
    const { order: order_no, merchant_no, anonymous: is_anonymous } = this
    const scores = { service_score: this.star1, health_score: this.star2, speed_score: this.star3 }
    const stall = adding('srv_rear_order_merchant_evaluated', [
      { order_no, merchant_no, is_anonymous, ...scores },
    ])
    if (!(await this.add('stall', stall)) || !(await this.addevalute())) return false
    await this.stored.finish()
    return true
  }

  private addevalute(): Promise<boolean> {
    const { order: order_no, merchant_no, anonymous: is_anonymous } = this
    const rows = this.dishlist!.map(({ id, dish_no, starcore, starval }) => ({
      ...{ order_no, merchant_no, is_anonymous, dish_no },
      dish_score: starcore,
      dish_comment: starval,
      order_detail_id: id,
    }))
    return this.add('dishes', adding('srv_rear_order_merchant_dish_evaluated', rows))
  }

  private add(name: string, query: Query): Promise<boolean> {
    const once = { what: `${name} of ${this.order}` }
    return this.stored.take(name, () => write(this.app, query, { successBy: 'state', once }))
  }
}
