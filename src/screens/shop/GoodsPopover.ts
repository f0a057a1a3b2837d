import { itself } from '../../backend/Fact'
import { asc, eq, reading, textOf } from '../../backend/records'
import { noAnswerToRead } from '../../backend/writes'
import { readTelling } from '../../campus/goods/readTelling'
import { Screen } from '../../ui/screen/Screen'
import type { Goods } from '../../campus/goods/tables'
import { adddatatocart, rightaddcart } from './cartLine'
import { isAvailable, matchOf, propertyOf, type Property } from './properties'
import type { Instance } from './tables'

/** The picker of a property combination and a quantity, which then writes the cart line. */
export class GoodsPopover extends Screen<'GoodsPopover'> {
  goods: Goods & { outtype?: '0' | '1' } = this.navParams.get('data') ?? {}
  /** The properties to choose from, and the combinations that exist. Without both, nothing can be bought. */
  choice = this.shows(() => this.readChoice(), { as: itself })
  /** The last instance that matched. Its price and stock stay visible while the choice is incomplete again. */
  match?: Instance = undefined
  number = 1

  get priceall(): unknown {
    return this.match ? this.match.price : `${textOf(this.goods.min_price)}-${textOf(this.goods.max_price)}`
  }

  /** The stock of the match. Before that, of the goods as a whole. */
  get kucun(): unknown {
    return (this.match ?? this.goods).supply_number
  }

  /** The upper bound of the quantity. */
  get storageall(): unknown {
    return this.match ? this.match.supply_number : 1
  }

  private async readChoice(): Promise<{ properties: Property[]; instances: Instance[] } | undefined> {
    const { goods_code } = this.goods
    if (!goods_code) return void this.api.presentToast('获取数据异常，请联系管理员！')
    const where = [eq('goods_code', goods_code)]
    const order = [asc('serial')]
    const [properties, instances] = await Promise.all([
      readTelling(this.api, reading('srv_rear_mall_goods_property_config', where, { order })),
      readTelling(this.api, reading('srv_rear_mall_goods_property', where)),
    ])
    if (!properties?.data || !instances?.data) return undefined
    return { properties: properties.data.map(propertyOf), instances: instances.data }
  }

  ishas(property: Property, option: string): boolean {
    const { properties, instances } = this.choice.value!
    return isAvailable(properties, instances, property, option)
  }

  selected(property: Property, option: string) {
    if (!this.ishas(property, option)) return
    property.value = property.value === option ? '' : option
    this.match = this.found ?? this.match
  }

  async doneselect() {
    if (this.choice.status === 'loading') return
    const objection = this.objection()
    if (objection) return this.api.presentToast(objection)

    const wish = { goods: this.goods, number: this.number, property_name: textOf(this.match?.property_name) }
    if (this.isForCart) {
      await this.close('GoodsPopover')
      return adddatatocart(this.app, wish)
    }
    const line = await rightaddcart(this.app, wish)
    if (this.isOver) return
    await this.close('GoodsPopover')
    if (line) await this.api.nativeOpenPage('cartPayAdd', line)
  }

  /** The instance that matches all chosen options. */
  private get found(): Instance | undefined {
    const { properties = [], instances = [] } = this.choice.value ?? {}
    return matchOf(properties, instances)
  }

  private get isForCart(): boolean {
    return this.goods.outtype === '1'
  }

  private objection(): string | undefined {
    if (!this.choice.value) return noAnswerToRead
    const { properties } = this.choice.value
    const open = properties.find(({ value }) => !value)
    if (open) return `请选择${open.name}`
    const isUnknown = properties.length > 0 && !this.found
    // Goods that are sold out can still be put into the cart.
    const isSoldOut = !this.isForCart && this.kucun != null && Number(this.kucun) === 0
    return isUnknown || isSoldOut ? '抱歉没有库存啦！' : undefined
  }
}
