import { generatedPages } from '../../runtime/pages'
import { pages } from '../../ui/screen/pages'

export default {
  ...generatedPages(() => import('./cart'), ['shoppingCartList']),
  ...generatedPages(() => import('./ordering'), ['payDetailAdd', 'payDetail']),
  ...generatedPages(
    () => import('./orderLists'),
    ['myOrderList', 'orderInfoBasicList', 'chargebackInfoBasicList'],
  ),
  ...generatedPages(
    () => import('./orderDetails'),
    ['myOrderDetail', 'OrderGetMealDetail', 'orderInfoBasicDetail'],
  ),
  ...generatedPages(
    () => import('./evaluations'),
    ['evaluationOrderAdd', 'evaluationAdd', 'userEvaluatedList', 'userEvaluatedAdd'],
  ),
  ...pages({
    AppraisePage: [() => import('./AppraisePage'), () => import('./AppraisePage.vue')],
    retreatMealAdd: [() => import('./retreatMealAdd'), () => import('./retreatMealAdd.vue')],
  }),
}
