import { asc, eq, reading, textOf } from '../../backend/records'
import { noAnswerToRead } from '../../backend/writes'
import type { ListStatus } from '../../ui/lists/PagedList'
import { Screen } from '../../ui/screen/Screen'
import type { Goods } from '../../campus/goods/tables'
import { adddatatocart, rightaddcart } from './cartLine'
import { readTelling } from './catalogue'
import { isAvailable, matchOf, propertyOf, type Property } from './properties'
import type { Instance } from './tables'

/** The picker of a property combination and a quantity, which then writes the cart line. */
export class GoodsPopover extends Screen {
  goods: Goods & { outtype?: '0' | '1' } = this.navParams.get('data') ?? {}
  status: ListStatus = 'loading'
  attributelist: Property[] = []
  matchlist: Instance[] = []
  /** The last instance that matched. Its price and stock stay on show while the choice is incomplete again. */
  match?: Instance = undefined
  number = 1

  get priceall(): unknown {
    return this.match ? this.match.price : `${textOf(this.goods.min_price)}-${textOf(this.goods.max_price)}`
  }

  get storageall(): unknown {
    return this.match ? this.match.supply_number : 1
  }

  override ionViewDidLoad() {
    void this.load()
  }

  async load() {
    if (!this.goods.goods_code) {
      this.status = 'catch'
      return this.api.presentToast('获取数据异常，请联系管理员！')
    }
    this.status = 'loading'
    const where = [eq('goods_code', this.goods.goods_code)]
    const [properties, instances] = await Promise.all([
      readTelling(
        this.api,
        reading('srv_rear_mall_goods_property_config', where, { order: [asc('serial')] }),
      ),
      readTelling(this.api, reading('srv_rear_mall_goods_property', where)),
    ])
    this.attributelist = properties?.data?.map(propertyOf) ?? []
    this.matchlist = instances?.data ?? []
    this.status = properties?.data ? 'list' : 'catch'
  }

  ishas(property: Property, option: string): boolean {
    return isAvailable(this.attributelist, this.matchlist, property, option)
  }

  selected(property: Property, option: string) {
    if (!this.ishas(property, option)) return
    property.value = property.value === option ? '' : option
    this.match = matchOf(this.attributelist, this.matchlist) ?? this.match
  }

  async doneselect() {
    if (this.status === 'loading') return
    const objection = this.objection()
    if (objection) return this.api.presentToast(objection)

    const wish = { goods: this.goods, number: this.number, property_name: textOf(this.match?.property_name) }
    if (this.isForCart) {
      await this.close('GoodsPopover')
      return adddatatocart(this.app, wish)
    }
    const isOpen = this.asking('purchase')
    const line = await rightaddcart(this.app, wish)
    if (!isOpen()) return
    await this.close('GoodsPopover')
    if (line) await this.api.nativeOpenPage('cartPayAdd', line)
  }

  private get isForCart(): boolean {
    return this.goods.outtype === '1'
  }

  private objection(): string | undefined {
    if (this.status === 'catch') return noAnswerToRead
    const open = this.attributelist.find(({ value }) => !value)
    if (open) return `请选择${open.name}`
    const isUnknown = this.attributelist.length > 0 && !matchOf(this.attributelist, this.matchlist)
    const kucun = (this.match ?? this.goods).supply_number
    // What is sold out may still wait in the cart.
    const isSoldOut = !this.isForCart && kucun != null && Number(kucun) === 0
    return isUnknown || isSoldOut ? '抱歉没有库存啦！' : undefined
  }
}
