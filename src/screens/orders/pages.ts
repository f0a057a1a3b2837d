import { generatedPages } from '../../runtime/pages'
import { pages } from '../../ui/screen/pages'

export default {
  ...generatedPages(() => import('./orders'), ['orderBasicList', 'orderBasicDetail', 'centerEvaluationList']),
  ...generatedPages(() => import('./groups'), ['orderDetailsParcelList', 'orderDetailsZiquList']),
  ...generatedPages(
    () => import('./afterSale'),
    ['orderServiceAdd', 'orderBasicRefund', 'orderBasicRefundDetail'],
  ),
  ...pages({ GoodsAppraise: [() => import('./GoodsAppraise'), () => import('./GoodsAppraise.vue')] }),
}
