import { complaintAbout, firstRow, itself, type Fact } from '../../backend/Fact'
import { desc, eq, oneOf, reading, textOf, type Response, type Row } from '../../backend/records'
import type { RowOf } from '../../backend/tables'
import { Screen } from '../../ui/screen/Screen'
import type { Goods, GoodsType } from '../../campus/goods/tables'
import { emptyShelves, setGoodsInfoList, type Shelf } from './shelves'

type File = RowOf<'srv_qvfile_service'>

const networkTrouble = '网络异常请稍候再试!'
const tells = { silence: networkTrouble, empty: '' }
/** For facts that are read only after the cached lists are shown. */
const afterCache = { isOnDemand: true, tells }

/** The life tab, with popular goods of the mall. It shows its cached lists at once and then reads fresh ones. */
export class LifeHomePage extends Screen {
  /** The popular goods by type. The cached ones show until new ones are read. */
  shelves: Fact<Shelf[]> = this.shows((_, isWanted) => this.selecthottype(isWanted), {
    as: itself,
    isOnDemand: true,
    retry: async () => this.refreshLoaderIndex(), // only the shelves show that a read has failed
  })
  fund = this.shows(() => this.api.select(reading('srv_rear_mall_delivery_parcel_fund')), {
    ...afterCache,
    as: firstRow,
  })
  private banner = this.shows(
    () =>
      this.api.select(
        // "HMOE" is the spelling of the servers.
        reading('srv_rear_mall_pictures_manage', [eq('pic_type', 'LIFE_HMOE'), eq('state', '正常')]),
      ),
    { ...afterCache, as: firstRow },
  )
  /** The pictures of the banner. One without a path shows the fallback picture. */
  banners: Fact<File[]> = this.shows((banner) => this.selectimglist(banner?.file_url), {
    ...afterCache,
    after: this.banner,
  })
  private merchant = this.shows(
    () => this.api.select(reading('srv_sys_param', [eq('param_no', 'online_supermarket')])),
    { ...afterCache, as: (answer) => textOf(firstRow(answer)?.param_value) },
  )

  get merchantcode(): string {
    return this.merchant.value ?? 'online_supermarket'
  }

  override async ionViewDidLoad() {
    await this.loadCache()
    if (!this.isOver) this.refreshLoaderIndex()
  }

  refreshLoaderIndex() {
    for (const fact of [this.shelves, this.fund, this.banner, this.merchant]) void fact.refresh()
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

  private async loadCache() {
    const { stored } = this.app
    const types = await stored.rows<GoodsType>('lifehome_goods_type')
    if (!types.length) return
    const goods = await stored.rows<Goods>('lifehome_goods_infolist')
    const banners = await stored.rows<File>('lifehome_banner_infolist')
    this.shelves.set(shelvesOf(types, goods))
    if (banners.length) this.banners.set(banners)
  }

  private async selecthottype(isWanted: () => boolean): Promise<Shelf[] | undefined> {
    const answer = await this.api.select(
      reading('srv_rear_mall_goods_type', [eq('is_hot', '是')], { order: [desc('sales')] }),
    )
    if (!answer || !isWanted()) return undefined
    const types = answer.data
    if (!types) return void this.api.mention(answer.resultMessage)
    if (!types.length) {
      this.api.mention(answer.resultMessage || networkTrouble)
      return this.shelves.value ?? []
    }
    void this.app.stored.set('lifehome_goods_type', JSON.stringify(emptyShelves(types)))
    const goods = await this.selecthotgods(types)
    if (!isWanted()) return undefined
    this.api.mention(complaintAbout(goods, tells))
    if (goods?.data?.length) void this.app.stored.set('lifehome_goods_infolist', JSON.stringify(goods.data))
    return goods?.data && shelvesOf(types, goods.data)
  }

  private async selecthotgods(types: GoodsType[]): Promise<Response<Goods> | undefined> {
    const codes = types.flatMap(({ type_code }) => type_code ?? []).join(',')
    const hot = [
      eq('is_hot', '是'),
      oneOf('type_code', codes),
      eq('supply_state', '上架'),
      eq('merchant_state', '正常'),
    ]
    return this.api.select(reading('srv_rear_mall_goods_info', hot, { order: [desc('cumulative_sales')] }))
  }

  private async selectimglist(file_no: unknown): Promise<Response<File> | undefined> {
    if (!file_no) return { data: this.banners.value ?? [{}] }
    const answer = await this.api.select(reading('srv_qvfile_service', [eq('file_no', file_no)]))
    if (answer?.data?.length) {
      void this.app.stored.set('lifehome_banner_infolist', JSON.stringify(answer.data))
    }
    return answer
  }
}

const shelvesOf = (types: GoodsType[], goods: Goods[]) =>
  goods.length ? setGoodsInfoList(types, goods) : emptyShelves(types)
