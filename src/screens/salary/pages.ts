import { generatedPages } from '../../runtime/pages'
import { pages } from '../../ui/screen/pages'
import type { Payslip } from './tables'

declare module '../../backend/stage' {
  interface Params {
    SalaryDetailPage: Payslip
  }
}

export default {
  ...pages({
    SalaryListPage: [() => import('./SalaryListPage'), () => import('./SalaryListPage.vue')],
    SalaryDetailPage: [() => import('./SalaryDetailPage'), () => import('./SalaryDetailPage.vue')],
  }),
  ...generatedPages(() => import('./groupPayslips'), ['groupSalaryInfoList', 'groupSalaryInfoDetail']),
}
