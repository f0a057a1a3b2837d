import { adding } from '../../backend/records'
import type { Services } from '../../backend/services'
import { write } from '../../backend/writes'
import type { Goods } from '../../campus/goods/tables'

// The cart-line write of the goods detail and the property picker.

export interface Wish {
  goods: Goods
  number: number
  /** Null for goods without properties. */
  property_name: string | null
}

export async function adddatatocart(app: Services, wish: Wish): Promise<void> {
  const { isStored } = await app.stage.whileLoading(writeLine(app, wish, '添加购物车'))
  if (isStored) app.api.presentToast('宝贝在购物车等你哦！')
}

/** Writes a line that is bought at once. Gives the checkout's parameters, or nothing after a failure. */
export async function rightaddcart(app: Services, wish: Wish, text?: string) {
  const { isStored, answer } = await app.stage.whileLoading(writeLine(app, wish, '立即购买'), text)
  // Unlike all other services, this one answers with the new id in `resultCode`.
  return isStored ? { cart_id: answer!.resultCode } : undefined
}

function writeLine(app: Services, { goods, number, property_name }: Wish, type: string) {
  const { goods_code, goods_type } = goods
  const data = [{ goods_code, number, goods_type, property_name, type, remark: '' }]
  return write(app, adding('srv_rear_mall_cart_info', data), { successBy: 'state' })
}
