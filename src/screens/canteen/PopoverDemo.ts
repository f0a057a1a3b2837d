import { costOf } from '../../backend/money'
import { adding, eq, reading } from '../../backend/records'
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

/** The sheet in which a dish gets its flavours and its quantity, and goes into the cart or is bought at once. */
export class PopoverDemo extends Screen {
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
    const others = this.flavornumber.filter((chosen) => chosen !== flavor_no)
    this.flavornumber = others.length < this.flavornumber.length ? others : [...others, flavor_no]
  }

  /**
   * For the cart the sheet closes first; while it slides away, either button could still be tapped. Who buys at once
   * waits in it, and has changed his mind when he closes it.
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
