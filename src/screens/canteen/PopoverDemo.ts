import { costOf } from '../../backend/money'
import { adding, eq, isSameText, reading } from '../../backend/records'
import type { Services } from '../../backend/services'
import { write } from '../../backend/writes'
import { onceInCart } from '../../campus/goods/onceInCart'
import { readTelling } from '../../campus/goods/readTelling'
import { Screen } from '../../ui/screen/Screen'
import type { Dish } from './dishes'

const cart = 'srv_rear_order_cart_info'

export function popoverQox({ stage }: Services, dish: Dish): Promise<unknown> {
  return stage.popover('PopoverDemo', { data: dish }, { cssClass: 'QoxPopover' })
}

/** The sheet to choose the flavours and the quantity of a dish, and to add it to the cart or buy it at once. */
export class PopoverDemo extends Screen<'PopoverDemo'> {
  dishdata: Dish = this.navParams.get('data') ?? {}
  flavors = this.shows(() => {
    const where = [eq('dish_no', this.dishdata.dish_no)]
    return readTelling(this.api, reading('srv_rear_order_merchant_dishes_flavor', where))
  })
  /** In the order in which they were chosen. */
  flavornumber: unknown[] = []
  number = 1
  private isSent = false

  get total(): number {
    return costOf(this.dishdata.dish_price, this.number)
  }

  override ionViewDidLoad() {
    if (!this.dishdata.dish_no) this.api.presentToast('无法获取菜肴详情，请联系管理员')
  }

  addspecial(flavor_no: unknown) {
    const others = this.flavornumber.filter((chosen) => !isSameText(chosen, flavor_no))
    this.flavornumber = others.length < this.flavornumber.length ? others : [...others, flavor_no]
  }

  /**
   * Adds the dish to the cart. If it is for later, the sheet closes at once, and `isSent` stops further taps during the
   * animation. If it is bought at once, the sheet waits for the response. If the user closes it earlier, the checkout
   * doesn't open.
   */
  async addcart(isForLater: boolean): Promise<void> {
    if (this.isSent || !this.dishdata.dish_no) return
    this.isSent = true
    const line = {
      dish_no: this.dishdata.dish_no,
      dish_number: this.number,
      flavor_no: this.flavornumber.join(','),
      type: isForLater ? '添加购物车' : '立即购买',
    }
    if (isForLater) void this.close()
    const { isStored, answer } = await write(this.app, adding(cart, [line]), {
      once: onceInCart(this.app, cart, 'dish_no', line),
    })
    this.isSent = isStored
    if (!isStored) return
    if (isForLater) return this.api.presentToast('宝贝在购物车等你哦！')
    if (this.isOver) return
    await this.close()
    await this.api.nativeOpenPage('payDetailAdd', { cart_id: answer!.resultCode }) // the new line's id
  }
}
