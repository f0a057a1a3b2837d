import { generatedPages } from '../../runtime/pages'
import { pages } from '../../ui/screen/pages'
import type { Value } from '../../backend/tables'
import type { Parcel } from './tables'

declare module '../../backend/stage' {
  interface Params {
    waybillBasicDetail: { parcel_code: Value }
    LogisticNode: { parcel_code: Value }
    CourierEvaluate: Parcel
  }
}

export default {
  ...pages({
    waybillBasicDetail: [() => import('./waybill'), () => import('./WaybillView.vue')],
    LogisticNode: [() => import('./LogisticNode'), () => import('./LogisticNode.vue')],
    CourierEvaluate: [() => import('./CourierEvaluate'), () => import('./CourierEvaluate.vue')],
    courierCodePage: [() => import('./workCard'), () => import('./WorkCardView.vue')],
  }),
  ...generatedPages(() => import('./application'), ['distributionApplyAdd']),
  ...generatedPages(() => import('./console'), ['distributionManageList']),
  ...generatedPages(() => import('./pay'), ['wageInfoList', 'statisticalInfoList', 'statisticalDetail']),
}
