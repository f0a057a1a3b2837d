import { generatedPages } from '../../runtime/pages'
import { pages } from '../../ui/screen/pages'

export default {
  ...pages({
    SalaryListPage: [() => import('./SalaryListPage'), () => import('./SalaryListPage.vue')],
    SalaryDetailPage: [() => import('./SalaryDetailPage'), () => import('./SalaryDetailPage.vue')],
  }),
  ...generatedPages(() => import('./groupPayslips'), ['groupSalaryInfoList', 'groupSalaryInfoDetail']),
}
