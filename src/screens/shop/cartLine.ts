import { adding, textOf } from '../../backend/records'
import type { Services } from '../../backend/services'
import { write, type Once } from '../../backend/writes'
import { onceInCart } from '../../campus/goods/onceInCart'
import type { Goods } from '../../campus/goods/tables'

// Stores cart lines, for the goods detail and the property picker.

const cart = 'srv_rear_mall_cart_info'

export interface Wish {
  goods: Goods
  number: number
  /** Null for goods without properties. */
  property_name: string | null
}

export async function adddatatocart(app: Services, wish: Wish): Promise<void> {
  // If a request got no response, the buyer is asked before adding the same goods again, but not for other goods.
  const once = { kind: `${textOf(wish.goods.goods_code)} ${textOf(wish.property_name)} in the cart` }
  const { isStored } = await app.stage.whileLoading(writeLine(app, wish, '添加购物车', once))
  if (isStored) app.api.presentToast('宝贝在购物车等你哦！')
  // Reloads an open cart. Without a response, that is where the buyer will look.
  app.events.publish('to_mall_cartInfolist_refresh')
}

/** Stores a line for "buy now". Returns the parameters of the checkout, or undefined after a failure. */
export async function rightaddcart(app: Services, wish: Wish, text?: string) {
  const { isStored, answer } = await app.stage.whileLoading(writeLine(app, wish, '立即购买'), text)
  // The cart services return the id of the new line in `resultCode`, not in `ids` like other services.
  return isStored ? { cart_id: answer!.resultCode } : undefined
}

function writeLine(app: Services, { goods, number, property_name }: Wish, type: string, once?: Once) {
  const { goods_code, goods_type } = goods
  const line = { goods_code, number, goods_type, property_name, type, remark: '' }
  return write(app, adding(cart, [line]), { once: once ?? onceInCart(app, cart, 'goods_code', line) })
}
