import { generatedPages } from '../../runtime/pages'
import { pages } from '../../ui/screen/pages'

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
