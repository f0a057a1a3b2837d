import { asc, contains, desc, eq, reading, textOf, type ConditionOf } from '../../backend/records'
import type { Params } from '../../backend/stage'
import { readTelling } from '../../campus/goods/readTelling'
import { PagedList } from '../../ui/lists/PagedList'
import { Screen } from '../../ui/screen/Screen'
import type { Goods, GoodsType, Merchant } from '../../campus/goods/tables'
import { merchantQuery } from './catalogue'

/** A list of goods, filtered either by category or by a searched name. */
export abstract class GoodsList<Name extends keyof Params = 'any screen'> extends Screen<Name> {
  title = ''
  /** The screen that the search bar opens. A list without a search bar has a title instead. */
  searchScreen?: string
  /** The text in the search bar: the category's name, or the searched name. */
  filterStr = ''
  type_code = ''
  goodsname = ''
  categories: GoodsType[] = []
  /** The panel with all categories is open. */
  show = false
  /** The merchant whose card stands above the goods. Undefined while it is read. */
  merchantinfo?: Merchant[] = []
  coversClosedRows = false
  list = new PagedList((pageNo, pages) => this.readGoods(pageNo, pages))

  override ionViewDidLoad() {
    this.extendInit()
    if (this.searchScreen) {
      this.subscribe('to_goods_info_list_search', ({ goods_name }) => {
        Object.assign(this, { type_code: '', goodsname: goods_name, filterStr: goods_name, show: false })
        void this.list.refresh({ isOther: true })
      })
    }
    void this.load()
  }

  protected extendInit() {}

  /** Runs when the screen opens, at a pull to refresh and at a retry. Reads categories and merchant only if missing. */
  async load() {
    const [hasNewCategories] = await Promise.all([
      this.selectstudy(),
      this.selectmerchant(),
      this.list.refresh(),
    ])
    // Only after the first goods are shown, because a newer read would discard their response.
    if (hasNewCategories) void this.list.reread()
  }

  protected async selectmerchant() {}

  /** Conditions without a value are left out. */
  protected conditions(): ConditionOf<'srv_rear_mall_goods_info'>[] {
    return [eq('type_code', this.type_code), contains('goods_name', this.goodsname)]
  }

  private readGoods(pageNo: number, pages: number) {
    const where = [eq('supply_state', '上架'), ...this.conditions().filter(({ value }) => value)]
    const order = [desc('month_sales'), asc('goods_code')]
    const page = { pageNo, rownumber: 10 * pages }
    return this.api.select(reading('srv_rear_mall_goods_info', where, { page, order }))
  }

  private async selectstudy(): Promise<boolean> {
    if (this.categories.length) return false
    const query = reading('srv_rear_mall_goods_type', [{ colName: 'parent_code', ruleType: 'isnull' }], {
      order: [desc('sales')],
    })
    this.categories = (await readTelling(this.api, query))?.data ?? []
    return this.categories.length > 0
  }

  handdata(category: GoodsType) {
    this.choose(category)
    return this.list.refresh({ isOther: true })
  }

  protected choose({ type_code, type_name }: GoodsType) {
    Object.assign(this, {
      type_code: textOf(type_code),
      filterStr: textOf(type_name),
      goodsname: '',
      show: false,
    })
  }

  change() {
    this.show = !this.show
  }

  openSearch() {
    return this.api.nativeOpenPage(this.searchScreen!)
  }

  openGoods(row: Goods) {
    return this.api.nativeOpenPage('GoodsDetail', { ...row })
  }

  addCar() {
    return this.api.nativeOpenPage('cartInfo')
  }
}

/** The goods of one merchant. */
export class goodsInfo extends GoodsList<'goodsInfo'> {
  override searchScreen = 'GoodsSearch'
  override filterStr = '饮料类'
  override goodsname = textOf(this.navParams.get('goods_name'))
  override coversClosedRows = true
  private merchantnum = this.navParams.get('merchant_code')
  override merchantinfo?: Merchant[] = this.merchantnum ? undefined : []

  protected override extendInit() {
    if (!this.merchantnum) this.api.presentToast('无法获取商户信息，详情请联系管理员')
  }

  protected override async selectmerchant() {
    if (this.merchantinfo?.length) return
    this.merchantinfo = (await readTelling(this.api, merchantQuery(this.merchantnum)))?.data ?? []
  }

  protected override conditions() {
    return [eq('merchant_code', this.merchantnum), ...super.conditions()]
  }
}

/** The goods of all merchants. */
export class goodsInfoNottopList extends GoodsList<'goodsInfoNottopList'> {
  override searchScreen = 'GoodsSearchHome'

  protected override extendInit() {
    const { data } = this.navParams
    this.filterStr = this.goodsname = textOf(data.goods_name)
    if (data.type_code) this.choose(data)
  }
}

export class goodsHotInfo extends GoodsList {
  override title = '热销产品'

  protected override conditions() {
    return [eq('is_hot', '是'), contains('type_path', this.type_code && `-${this.type_code}-`)]
  }
}
