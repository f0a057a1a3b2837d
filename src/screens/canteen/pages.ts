import { generatedPages } from '../../runtime/pages'
import { pages } from '../../ui/screen/pages'
import type { Value } from '../../backend/tables'
import type { Dish } from './dishes'

declare module '../../backend/stage' {
  interface Params {
    DishesDetailClient: { id: Value }
    DishesDetailMerchant: { id: Value }
    PopoverDemo: { data: Dish }
  }
}

const dishDetail = [() => import('./DishDetail'), () => import('./DishDetail.vue')] as const

export default {
  ...generatedPages(() => import('./stalls'), ['merchantList', 'merchantDetail', 'merchantUpdate']),
  ...generatedPages(
    () => import('./dishes'),
    ['merchantDishesList', 'merchantDishesAdd', 'merchantDishesUpdate', 'merchantDishesFlavorAdd'],
  ),
  ...pages({
    DishesDetailClient: [...dishDetail],
    DishesDetailMerchant: [...dishDetail],
    PopoverDemo: [() => import('./PopoverDemo'), () => import('./PopoverDemo.vue')],
    BusSummaryPage: [() => import('./BusSummaryPage'), () => import('./BusSummaryPage.vue')],
    merchantDishesTabs: [() => import('./merchantDishesTabs'), () => import('./merchantDishesTabs.vue')],
  }),
}
