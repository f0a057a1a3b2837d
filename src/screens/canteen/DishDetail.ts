import { adding, eq, oneOf, reading, type ConditionOf } from '../../backend/records'
import type { RowOf, Service } from '../../backend/tables'
import { write } from '../../backend/writes'
import { Screen } from '../../ui/screen/Screen'
import { commentOf, withReplies, type DishComment } from './comments'
import type { Dish } from './dishes'
import { popoverQox } from './PopoverDemo'

const replyService = 'srv_rear_order_user_evaluated'

/** One dish with its pictures and comments. It is read once. */
export abstract class DishDetail extends Screen {
  dishobj: Dish = {}
  img_list: RowOf<'srv_qvfile_service'>[] = []
  comminfo: DishComment[] = []
  hascomm = true

  abstract get pictures(): string[]

  override ionViewDidLoad() {
    const id = this.navParams.get('id')
    if (id) void this.showOnceRead(() => this.readDish(id))
    else this.api.presentToast('无法获取菜单详情，请联系管理员')
  }

  private async readDish(id: unknown): Promise<boolean> {
    const dishes = await this.read('srv_rear_order_merchant_dishes', eq('id', id))
    if (dishes?.[0]) {
      this.dishobj = dishes[0]
      void this.commentaries()
      void this.selectimglist()
    } else if (dishes) this.api.mention('暂无菜肴详细信息，详情请联系管理员')
    return !!dishes
  }

  private async selectimglist() {
    this.img_list = (await this.read('srv_qvfile_service', eq('file_no', this.dishobj.file_url))) ?? []
  }

  private async commentaries() {
    const { merchant_no, dish_no } = this.dishobj
    const rows = await this.read(
      'srv_rear_order_merchant_dish_evaluated',
      eq('merchant_no', merchant_no),
      eq('dish_no', dish_no),
    )
    if (!rows) return
    this.comminfo = rows.map(commentOf)
    this.hascomm = rows.length > 0
    await this.revertselect()
  }

  private async revertselect() {
    const orders = this.comminfo.map(({ order_no }) => order_no).filter(Boolean)
    const replies = await this.read(replyService, oneOf('order_no', orders.join(',')))
    if (replies) this.comminfo = withReplies(this.comminfo, replies)
  }

  /** No rows while a key is missing, and nothing when the read failed. */
  private async read<Of extends Service>(
    service: Of,
    ...condition: ConditionOf<Of>[]
  ): Promise<RowOf<Of>[] | undefined> {
    if (condition.some(({ value }) => !value)) return []
    const answer = await this.api.post(reading(service, condition))
    if (!answer?.data) this.api.mention(answer?.resultMessage)
    return answer?.data ?? undefined
  }
}

export class DishesDetailClient extends DishDetail {
  get pictures() {
    return [this.dishobj.dish_pictures, ...this.img_list.map(({ fileurl }) => fileurl)]
  }

  presentPopover() {
    return popoverQox(this.app, this.dishobj)
  }
}

/** The owner's preview, where he also replies to comments. */
export class DishesDetailMerchant extends DishDetail {
  get pictures() {
    return this.img_list.map(({ fileurl }) => fileurl)
  }

  canReply({ isback, order_no }: DishComment): boolean {
    return !isback && !!order_no && String(this.dishobj.merchant_no) === this.app.users.user?.user_number
  }

  async addrevert(order_no: string): Promise<void> {
    const text = await this.app.stage.askText({ title: '回复', placeholder: '请回复', confirm: '回复' })
    if (text === undefined) return
    if (!text) return this.api.presentToast('回复内容为空回复失败')
    if (text.length > 30) return this.api.presentToast('输入内容过长回复失败')
    await this.postrevert(order_no, text)
  }

  /** The comment shows the reply at once, which also takes its button away until the server has refused. */
  private async postrevert(order_no: string, comment: string) {
    const first = () => this.comminfo.find((other) => other.order_no === order_no)!
    const { isback, revertinfor } = first()
    Object.assign(first(), { isback: true, revertinfor: comment })
    const reply = { comment, order_no, user_number: this.dishobj.merchant_no }
    const { isStored } = await write(this.app, adding(replyService, [reply]), {
      successBy: 'state',
      refusalTip: '回复失败',
      once: { what: `reply to ${order_no}` },
    })
    if (isStored) this.api.presentToast('回复成功')
    else Object.assign(first(), { isback, revertinfor })
  }
}
