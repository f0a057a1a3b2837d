import { firstRow, itself } from '../../backend/Fact'
import { findLost } from '../../backend/finding'
import { adding, eq, isAnswered, isSameText, oneOf, reading } from '../../backend/records'
import type { Value } from '../../backend/tables'
import { write } from '../../backend/writes'
import { readTelling } from '../../campus/goods/readTelling'
import { Screen } from '../../ui/screen/Screen'
import { commentOf, withReplies, type DishComment } from './comments'
import type { Dish } from './dishes'
import { popoverQox } from './PopoverDemo'

const replyService = 'srv_rear_order_user_evaluated'

/** One dish with its pictures and comments. */
export abstract class DishDetail extends Screen<'DishesDetailClient' | 'DishesDetailMerchant'> {
  dish = this.shows(
    () => {
      const where = [eq('id', this.navParams.get('id'))]
      return readTelling(this.api, reading('srv_rear_order_merchant_dishes', where))
    },
    {
      as: (answer): Dish => firstRow(answer) ?? {},
      onAnswer: (answer) => {
        if (!this.navParams.get('id')) this.api.mention('无法获取菜单详情，请联系管理员')
        else if (answer?.data?.length === 0) this.api.mention('暂无菜肴详细信息，详情请联系管理员')
      },
    },
  )
  comments = this.shows((dish: Dish) => this.readComments(dish), {
    as: itself,
    after: this.dish,
  })
  protected files = this.shows(
    ({ file_url }: Dish) => readTelling(this.api, reading('srv_qvfile_service', [eq('file_no', file_url)])),
    { after: this.dish },
  )

  abstract get pictures(): Value[]

  private async readComments({ merchant_no, dish_no }: Dish): Promise<DishComment[] | undefined> {
    const ofDish = [eq('merchant_no', merchant_no), eq('dish_no', dish_no)]
    const answer = await readTelling(this.api, reading('srv_rear_order_merchant_dish_evaluated', ofDish))
    if (!isAnswered(answer)) return undefined
    const comments = (answer.data ?? []).map(commentOf)
    const orders = comments.map(({ order_no }) => order_no).filter(Boolean)
    const replies = await readTelling(this.api, reading(replyService, [oneOf('order_no', orders.join(','))]))
    // Fails if the read of the replies got no response: otherwise the stall could reply a second time. If the server
    // refuses that read, a retry may not help, so the comments are shown without replies.
    return replies && withReplies(comments, replies.data ?? [])
  }
}

export class DishesDetailClient extends DishDetail {
  get pictures() {
    const others = (this.files.value ?? []).map(({ fileurl }) => fileurl)
    return [this.dish.value?.dish_pictures, ...others].filter(Boolean)
  }

  presentPopover() {
    return popoverQox(this.app, this.dish.value ?? {})
  }
}

/** The owner's preview, with buttons to reply to comments. */
export class DishesDetailMerchant extends DishDetail {
  get pictures() {
    return (this.files.value ?? []).map(({ fileurl }) => fileurl)
  }

  canReply({ isback, order_no }: DishComment): boolean {
    const isOwn = isSameText(this.dish.value?.merchant_no, this.app.users.user?.user_number)
    return !isback && !!order_no && isOwn
  }

  async addrevert(order_no: Value): Promise<void> {
    const text = await this.app.stage.askText({ title: '回复', placeholder: '请回复', confirm: '回复' })
    if (text === undefined) return
    if (!text.trim()) return this.api.presentToast('回复内容为空回复失败')
    if (text.length > 30) return this.api.presentToast('输入内容过长回复失败')
    await this.postrevert(order_no, text)
  }

  /** Sends a reply. The comment shows it at once, in place of the reply button. If the write fails, that is undone. */
  private async postrevert(order_no: Value, comment: string) {
    const first = this.comments.value!.find((other) => isSameText(other.order_no, order_no))!
    const { isback, revertinfor } = first
    Object.assign(first, { isback: true, revertinfor: comment })
    const reply = { comment, order_no, user_number: this.dish.value?.merchant_no }
    const replies = reading(replyService, [eq('order_no', order_no)])
    const { isStored } = await write(this.app, adding(replyService, [reply]), {
      refusalTip: '回复失败',
      once: { kind: `reply to ${order_no}`, find: (lost) => findLost(this.api, replies, lost, reply) },
    })
    if (isStored) this.api.presentToast('回复成功')
    else Object.assign(first, { isback, revertinfor })
  }
}
