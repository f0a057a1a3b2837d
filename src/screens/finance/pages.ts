import { generatedPages } from '../../runtime/pages'

export default {
  ...generatedPages(() => import('./borrowing'), ['borrowMoneyList', 'borrowMoneyAdd', 'borrowMoneyDetail']),
  ...generatedPages(
    () => import('./expenses'),
    ['expenseReportList', 'expenseReportAdd', 'expenseReportDetail', 'expenseReportUpdate'],
  ),
  ...generatedPages(() => import('./invoices'), ['expenseReportDetAdd', 'expenseReportDetDetail']),
  ...generatedPages(
    () => import('./procurement'),
    ['procurementApplyList', 'procurementApplyAdd', 'procurementApplyDetail', 'procurementApplyUpdate'],
  ),
  ...generatedPages(() => import('./purchases'), ['procurementApplyListAdd', 'procurementApplyListDetail']),
}
