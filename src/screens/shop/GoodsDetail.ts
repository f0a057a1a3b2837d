import { asc, eq, reading, textOf } from '../../backend/records'
import type { RowOf } from '../../backend/tables'
import { statusAfter, type ListStatus } from '../../ui/lists/PagedList'
import { Screen } from '../../ui/screen/Screen'
import type { Goods, Merchant } from '../../campus/goods/tables'
import { adddatatocart, rightaddcart, type Wish } from './cartLine'
import { closedStamps, readMerchants, readTelling } from './catalogue'
import type { Evaluation, Offer } from './tables'

const asSheet = { cssClass: 'QoxPopover' }

/** One goods item with its pictures, offers, evaluations and merchant, and the two ways to buy it. */
export class GoodsDetail extends Screen {
  isLoadingTip: ListStatus = 'loading'
  maintab = 0
  firstdata: Goods = {}
  filelisturl: RowOf<'srv_qvfile_service'>[] = [{ fileurl: '' }]
  comentall: Evaluation[] = []
  /** How many evaluations the server has; at most 15 are read. */
  total = 0
  moneylist: Offer[] = []
  merchantlist: Merchant[] = []

  get hasProperties(): boolean {
    return (this.firstdata.is_optional_property || '否') !== '否'
  }

  get sendway(): string[] {
    const modes = textOf(this.firstdata.delivery_mode)
    return modes ? modes.split(',').map((mode) => `可${mode}`) : []
  }

  /** The price and the former price; ranges for goods with properties. */
  get prices(): { price: unknown; old: unknown } {
    const { price, old_price, min_price, max_price, min_old_price, max_old_price } = this.firstdata
    if (!this.hasProperties) return { price, old: old_price }
    const range = (min: unknown, max: unknown) => `${textOf(min)}-${textOf(max)}`
    const isSame = Number(min_old_price) === Number(min_price) && Number(max_old_price) === Number(max_price)
    const hasOld = !isSame && (min_old_price ?? max_old_price) != null
    return { price: range(min_price, max_price), old: hasOld ? range(min_old_price, max_old_price) : null }
  }

  get canBuy(): boolean {
    return !!this.firstdata.goods_code && !closedStamps.has(this.merchantlist[0]?.merchant_state)
  }

  override ionViewDidLoad() {
    void this.initfn()
  }

  async initfn() {
    this.isLoadingTip = 'loading'
    const code = this.navParams.get('goods_code')
    if (!code) return this.leave('无法获取商品信息，详情请联系管理员')
    const answer = await readTelling(this.api, reading('srv_rear_mall_goods_info', [eq('goods_code', code)]))
    this.isLoadingTip = statusAfter(answer)
    const [goods] = answer?.data ?? []
    if (!goods) return
    this.firstdata = goods
    const { merchant_code, file_url } = goods
    await Promise.all([
      this.goodscoment(code),
      readMerchants(this.api, merchant_code).then((rows) => (this.merchantlist = rows)),
      file_url && this.selectimglist(file_url),
      merchant_code && this.sendmoney(merchant_code, code),
    ])
  }

  private async goodscoment(goods_code: unknown) {
    const query = reading('srv_rear_mall_evaluated_goods', [eq('goods_code', goods_code)], {
      order: [asc('create_time')],
      page: { pageNo: 1, rownumber: 15 },
    })
    const answer = await readTelling(this.api, query)
    if (!answer?.data?.length) return
    this.comentall = answer.data
    this.total = answer.page?.total ?? answer.data.length
  }

  private async selectimglist(file_no: unknown) {
    const answer = await readTelling(this.api, reading('srv_qvfile_service', [eq('file_no', file_no)]))
    this.filelisturl = answer?.data ?? this.filelisturl
  }

  private async sendmoney(merchant_code: unknown, goods_code: unknown) {
    const where = [eq('merchant_code', merchant_code), eq('goods_code', goods_code)]
    const answer = await readTelling(this.api, reading('srv_rear_mall_goods_detail_coupon', where))
    this.moneylist = answer?.data ?? []
  }

  async addcart() {
    if (!this.canBuy) return
    await (this.hasProperties ? this.selectvalue('1') : adddatatocart(this.app, this.onePiece))
  }

  async rightgo() {
    if (!this.canBuy) return
    if (this.hasProperties) return this.selectvalue('0')
    const isOpen = this.asking('purchase')
    const line = await rightaddcart(this.app, this.onePiece, '载入中.....')
    if (line && isOpen()) await this.api.nativeOpenPage('cartPayAdd', { ...line, updateNum: true })
  }

  private get onePiece(): Wish {
    return { goods: this.firstdata, number: 1, property_name: null }
  }

  /** The picker writes the cart line itself: "1" into the cart, "0" to buy at once. */
  private async selectvalue(outtype: '0' | '1') {
    await this.app.stage.popover('GoodsPopover', { data: { ...this.firstdata, outtype } }, asSheet)
  }

  couponspopover() {
    return this.app.stage.popover('GoodsCoupons', { data: this.moneylist }, asSheet)
  }

  goodslistshow() {
    return this.api.nativeOpenPage('goodsInfo', { merchant_code: this.firstdata.merchant_code })
  }

  btnhref() {
    return this.api.nativeOpenPage('cartInfo')
  }
}
