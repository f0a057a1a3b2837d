import { generatedPages } from '../../runtime/pages'
import { pages } from '../../ui/screen/pages'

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
