import { findStored } from '../../backend/finding'
import { adding, eq, isAnswered, reading, textOf } from '../../backend/records'
import type { Services } from '../../backend/services'
import type { RowOf } from '../../backend/tables'
import { lacksKey, noAnswerToRead, write, type Once } from '../../backend/writes'
import type { Goods } from '../../campus/goods/tables'

// The cart-line write of the goods detail and the property picker.

const cart = 'srv_rear_mall_cart_info'

export interface Wish {
  goods: Goods
  number: number
  /** Null for goods without properties. */
  property_name: string | null
}

export async function adddatatocart(app: Services, wish: Wish): Promise<void> {
  const { api, stage } = app
  const isStored = await stage.whileLoading(addOnce(app, wish))
  if (isStored) api.presentToast('宝贝在购物车等你哦！')
}

/** Writes a line that is bought at once. Gives the checkout's parameters, or nothing after a failure. */
export async function rightaddcart(app: Services, wish: Wish, text?: string) {
  const { isStored, answer } = await app.stage.whileLoading(writeLine(app, wish, '立即购买'), text)
  // Unlike all other services, this one answers with the new id in `resultCode`.
  return isStored ? { cart_id: answer!.resultCode } : undefined
}

/**
 * Who taps again after a lost answer would have the goods twice in his cart. The server adds equal goods up in one
 * line, so only their quantity before and after tells whether the lost ones have arrived.
 */
async function addOnce(app: Services, wish: Wish): Promise<boolean> {
  const { api, users } = app
  const { goods, number, property_name } = wish
  const type = '添加购物车'
  const own = [
    eq('create_user', await users.ownNumber()),
    eq('goods_code', goods.goods_code),
    eq('type', type),
  ]
  const inCart = reading(cart, own)
  const quantityOf = (lines: RowOf<typeof cart>[]) =>
    lines
      .filter((line) => textOf(line.property_name) === textOf(property_name))
      .reduce((sum, line) => sum + Number(line.number), 0)

  const answer = lacksKey(inCart) ? undefined : await api.select(inCart)
  if (!answer) {
    api.presentToast(noAnswerToRead)
    return false
  }
  const before = isAnswered(answer) ? quantityOf(answer.data ?? []) : undefined
  const { isStored } = await writeLine(app, wish, type, {
    note: { before },
    find: ({ note }) =>
      findStored(api, inCart, (lines) => {
        const added = quantityOf(lines) - Number(note?.before)
        return added === number || (added === 0 ? false : undefined)
      }),
  })
  return isStored
}

function writeLine(app: Services, { goods, number, property_name }: Wish, type: string, once?: Once) {
  const { goods_code, goods_type } = goods
  const data = [{ goods_code, number, goods_type, property_name, type, remark: '' }]
  return write(app, adding(cart, data), { successBy: 'state', once })
}
