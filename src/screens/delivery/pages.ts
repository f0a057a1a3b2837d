import { generatedPages } from '../../runtime/pages'
import { pages } from '../../ui/screen/pages'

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
