import type { Fact } from '../../backend/Fact'
import { desc, eq, oneOf, reading, textOf, type Query, type Row } from '../../backend/records'
import type { RowOf } from '../../backend/tables'
import { Screen } from '../../ui/screen/Screen'
import type { Goods, GoodsType } from '../../campus/goods/tables'
import { emptyShelves, setGoodsInfoList, type Shelf } from './shelves'

const networkTrouble = '网络异常请稍候再试!'

/** The life tab, the mall's shop window. It shows its cached lists at once and then reads fresh ones. */
export class LifeHomePage extends Screen {
  /** The hot goods by type. Those that the phone has kept stand there until new ones have come. */
  shelves: Fact<Shelf[]> = this.shows((_, isWanted) => this.selecthottype(isWanted), {
    as: (shelves) => shelves,
    isOnDemand: true,
  })
  /** The banners. One without a path shows the fallback picture. */
  filelisturl: RowOf<'srv_qvfile_service'>[] = [{}]
  merchantcode = 'online_supermarket'
  fundinfor: number | string = 0
  fundname = ''

  override ionViewDidLoad() {
    void this.initData()
  }

  refreshLoaderIndex() {
    void this.initData()
  }

  btnhref(screen: string, params: Row = {}) {
    return this.api.nativeOpenPage(screen, { ...params })
  }

  menushow() {
    return this.app.stage.popover('LifeMenu', { data: '' }, { cssClass: 'QoxPopoverMenu' })
  }

  async goodslistshow() {
    if (!this.merchantcode) return this.api.presentToast('无法获取商户编号，请联系管理员！')
    await this.btnhref('supermarketInfoList', { merchant_code: this.merchantcode })
  }

  private async initData() {
    const isWanted = this.asking('start')
    await this.loadCache()
    if (!isWanted()) return
    await Promise.all([
      this.shelves.refresh(),
      this.selectfundinfor(isWanted),
      this.selectbaneinfor(isWanted),
      this.selectmerchantcode(isWanted),
    ])
  }

  private async loadCache() {
    const { stored } = this.app
    const types = await stored.rows<GoodsType>('lifehome_goods_type')
    if (!types.length) return
    const goods = await stored.rows<Goods>('lifehome_goods_infolist')
    const banners = await stored.rows<RowOf<'srv_qvfile_service'>>('lifehome_banner_infolist')
    if (!this.shelves.isKnown) {
      this.shelves.set(goods.length ? setGoodsInfoList(types, goods) : emptyShelves(types))
    }
    if (banners.length) this.filelisturl = banners
  }

  private async selecthottype(isWanted: () => boolean): Promise<Shelf[] | undefined> {
    const answer = await this.api.post(
      reading('srv_rear_mall_goods_type', [eq('is_hot', '是')], { order: [desc('sales')] }),
    )
    if (!answer || !isWanted()) return undefined
    const types = answer.data
    if (!types?.length) {
      this.api.mention(answer.resultMessage || (types && networkTrouble))
      return types && (this.shelves.value ?? [])
    }
    void this.app.stored.set('lifehome_goods_type', JSON.stringify(emptyShelves(types)))
    const goods = await this.selecthotgods(types, isWanted)
    return goods && (goods.length ? setGoodsInfoList(types, goods) : emptyShelves(types))
  }

  private async selecthotgods(types: GoodsType[], isWanted: () => boolean): Promise<Goods[] | undefined> {
    const codes = types.flatMap(({ type_code }) => type_code ?? []).join(',')
    if (!codes) return []
    const hot = [
      eq('is_hot', '是'),
      oneOf('type_code', codes),
      eq('supply_state', '上架'),
      eq('merchant_state', '正常'),
    ]
    const query = reading('srv_rear_mall_goods_info', hot, { order: [desc('cumulative_sales')] })
    const goods = await this.read(query, isWanted)
    if (goods?.length) void this.app.stored.set('lifehome_goods_infolist', JSON.stringify(goods))
    return goods
  }

  private async selectfundinfor(isWanted: () => boolean) {
    const [row] = (await this.read(reading('srv_rear_mall_delivery_parcel_fund'), isWanted)) ?? []
    if (!row) return
    this.fundinfor = row.fund > 9999999 ? '已过千万！' : Math.trunc(row.fund) || 0
    this.fundname = textOf(row.topname)
  }

  private async selectbaneinfor(isWanted: () => boolean) {
    const shown = [eq('pic_type', 'LIFE_HMOE'), eq('state', '正常')] // the servers spell it so
    const [banner] = (await this.read(reading('srv_rear_mall_pictures_manage', shown), isWanted)) ?? []
    if (!banner?.file_url) return
    const files = await this.read(reading('srv_qvfile_service', [eq('file_no', banner.file_url)]), isWanted)
    if (files) this.filelisturl = files
    if (files?.length) void this.app.stored.set('lifehome_banner_infolist', JSON.stringify(files))
  }

  private async selectmerchantcode(isWanted: () => boolean) {
    const params = await this.read(reading('srv_sys_param', [eq('param_no', 'online_supermarket')]), isWanted)
    if (params) this.merchantcode = textOf(params[0]?.param_value)
  }

  /** Nothing when the read has failed, which is told to the user, or a refresh has overtaken it. */
  private async read<Found extends Row>(
    query: Query<Found>,
    isWanted: () => boolean,
  ): Promise<Found[] | undefined> {
    const answer = await this.api.post(query)
    if (!isWanted()) return undefined
    if (!answer?.data) this.api.mention(answer?.resultMessage || networkTrouble)
    return answer?.data
  }
}
