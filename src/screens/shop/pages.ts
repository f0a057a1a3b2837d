import { generatedPages } from '../../runtime/pages'
import { pages } from '../../ui/screen/pages'
import type { Value } from '../../backend/tables'
import type { Goods, GoodsType } from '../../campus/goods/tables'
import type { Offer } from './tables'

declare module '../../backend/stage' {
  interface Params {
    GoodsSearch: { arg: 'index' }
    GoodsDetail: { goods_code?: Value }
    GoodsCoupons: { data: Offer[] }
    GoodsPopover: { data: Goods & { outtype?: '0' | '1' } }
    goodsInfo: { merchant_code?: Value; goods_name?: Value }
    goodsInfoNottopList: GoodsType & { goods_name?: Value }
  }
}

export default {
  ...pages({
    goodsInfo: [() => import('./goodsLists'), () => import('./GoodsList.vue')],
    goodsInfoNottopList: [() => import('./goodsLists'), () => import('./GoodsList.vue')],
    goodsHotInfo: [() => import('./goodsLists'), () => import('./GoodsList.vue')],
    GoodsSearch: [() => import('./goodsSearch'), () => import('./GoodsSearch.vue')],
    GoodsSearchHome: [() => import('./goodsSearch'), () => import('./GoodsSearch.vue')],
    GoodsDetail: [() => import('./GoodsDetail'), () => import('./GoodsDetail.vue')],
    GoodsPopover: [() => import('./GoodsPopover'), () => import('./GoodsPopover.vue')],
    GoodsCoupons: [() => import('./GoodsCoupons'), () => import('./GoodsCoupons.vue')],
  }),
  ...generatedPages(
    () => import('./merchants'),
    ['supermarketInfoList', 'merchantInfoFoodList', 'merchantInfoList', 'merchantInfoUpdate'],
  ),
}
