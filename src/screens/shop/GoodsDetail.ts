import { firstRow } from '../../backend/Fact'
import { fenOf } from '../../backend/money'
import { asc, eq, reading, textOf } from '../../backend/records'
import { readTelling } from '../../campus/goods/readTelling'
import { Screen } from '../../ui/screen/Screen'
import type { Goods } from '../../campus/goods/tables'
import { adddatatocart, rightaddcart, type Wish } from './cartLine'
import { closedStamps, merchantQuery } from './catalogue'
import type { Evaluation } from './tables'

const asSheet = { cssClass: 'QoxPopover' }

/** Returns whether an evaluation has stars or a text. Goods that the buyer skipped have an empty one. */
const saysSomething = ({ goods_score, goods_comment }: Evaluation) =>
  Number(goods_score) > 0 || !!textOf(goods_comment).trim()

/** One goods item with its pictures, offers, evaluations and merchant, and the two ways to buy it. */
export class GoodsDetail extends Screen<'GoodsDetail'> {
  maintab = 0
  goods = this.shows(
    () => {
      const code = this.navParams.get('goods_code')
      return readTelling(this.api, reading('srv_rear_mall_goods_info', [eq('goods_code', code)]))
    },
    { as: (answer): Goods => firstRow(answer) ?? {} },
  )
  /** At most 15 evaluations, and the number of all. */
  evaluations = this.shows(
    ({ goods_code }: Goods) => {
      const first = { order: [asc('create_time')], page: { pageNo: 1, rownumber: 15 } }
      const where = [eq('goods_code', goods_code)]
      return readTelling(this.api, reading('srv_rear_mall_evaluated_goods', where, first))
    },
    {
      as: ({ data = [], page }) => {
        const rows = data.filter(saysSomething)
        return { rows, total: rows.length && (page?.total ?? data.length) - data.length + rows.length }
      },
      after: this.goods,
    },
  )
  merchants = this.shows(({ merchant_code }: Goods) => readTelling(this.api, merchantQuery(merchant_code)), {
    after: this.goods,
  })
  pictures = this.shows(
    ({ file_url }: Goods) => readTelling(this.api, reading('srv_qvfile_service', [eq('file_no', file_url)])),
    { after: this.goods },
  )
  offers = this.shows(
    ({ merchant_code, goods_code }: Goods) => {
      const where = [eq('merchant_code', merchant_code), eq('goods_code', goods_code)]
      return readTelling(this.api, reading('srv_rear_mall_goods_detail_coupon', where))
    },
    { after: this.goods },
  )

  private get item(): Goods {
    return this.goods.value ?? {}
  }

  get hasProperties(): boolean {
    return (this.item.is_optional_property || '否') !== '否'
  }

  get sendway(): string[] {
    const modes = textOf(this.item.delivery_mode)
    return modes ? modes.split(',').map((mode) => `可${mode}`) : []
  }

  /** The price and the former price; ranges for goods with properties. */
  get prices(): { price: unknown; old: unknown } {
    const { price, old_price, min_price, max_price, min_old_price, max_old_price } = this.item
    if (!this.hasProperties) return { price, old: old_price }
    const range = (min: unknown, max: unknown) => `${textOf(min)}-${textOf(max)}`
    const isSame = fenOf(min_old_price) === fenOf(min_price) && fenOf(max_old_price) === fenOf(max_price)
    const hasOld = !isSame && (min_old_price ?? max_old_price) != null
    return { price: range(min_price, max_price), old: hasOld ? range(min_old_price, max_old_price) : null }
  }

  get canBuy(): boolean {
    return !!this.item.goods_code && !closedStamps.has(this.merchants.value?.[0]?.merchant_state)
  }

  override ionViewDidLoad() {
    if (!this.navParams.get('goods_code')) void this.leave('无法获取商品信息，详情请联系管理员')
  }

  async addcart() {
    if (!this.canBuy) return
    await (this.hasProperties ? this.selectvalue('1') : adddatatocart(this.app, this.onePiece))
  }

  async rightgo() {
    if (!this.canBuy) return
    if (this.hasProperties) return this.selectvalue('0')
    const line = await rightaddcart(this.app, this.onePiece, '载入中.....')
    if (line && !this.isOver) await this.api.nativeOpenPage('cartPayAdd', { ...line, updateNum: true })
  }

  private get onePiece(): Wish {
    return { goods: this.item, number: 1, property_name: null }
  }

  /** Opens the picker, which stores the cart line itself. "1" adds the goods to the cart, "0" buys them at once. */
  private async selectvalue(outtype: '0' | '1') {
    await this.app.stage.popover('GoodsPopover', { data: { ...this.item, outtype } }, asSheet)
  }

  couponspopover() {
    return this.app.stage.popover('GoodsCoupons', { data: this.offers.value ?? [] }, asSheet)
  }

  goodslistshow() {
    return this.api.nativeOpenPage('goodsInfo', { merchant_code: this.item.merchant_code })
  }

  btnhref() {
    return this.api.nativeOpenPage('cartInfo')
  }
}
