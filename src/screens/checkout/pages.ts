import { generatedPages } from '../../runtime/pages'
import { pages } from '../../ui/screen/pages'
import type { Value } from '../../backend/tables'
import type { Activity, Packet } from './tables'

declare module '../../backend/stage' {
  interface Params {
    cartPayAdd: { cart_id: Value; updateNum?: boolean }
    DiscountPopPage: { gifts?: Activity[]; packets: Packet[] }
    orderAddressInfoList: { consign?: boolean }
    addressInfoList: { consign?: boolean }
  }
}

export default {
  ...pages({
    cartInfo: [() => import('./cartInfo'), () => import('./CartInfo.vue')],
    cartPayAdd: [() => import('./cartPayAdd'), () => import('./CartPayAdd.vue')],
    DiscountPopPage: [() => import('./DiscountPopPage'), () => import('./DiscountPopPage.vue')],
    CartPayConfirmPopPage: [
      () => import('./CartPayConfirmPopPage'),
      () => import('./CartPayConfirmPopPage.vue'),
    ],
    orderAddressInfoList: [() => import('./addressLists'), () => import('./AddressList.vue')],
    addressInfoList: [() => import('./addressLists'), () => import('./AddressList.vue')],
    depotAddressInfoList: [() => import('./addressLists'), () => import('./DepotList.vue')],
  }),
  ...generatedPages(
    () => import('./addressForms'),
    [
      'orderAddressInfoAdd',
      'orderAddressInfoUpdate',
      'orderAddressInfoDetail',
      'addressInfoAdd',
      'addressInfoUpdate',
      'addressInfoDetail',
    ],
  ),
  ...generatedPages(() => import('./redPackets'), ['couponInfoList']),
}
