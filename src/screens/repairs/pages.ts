import { generatedPages } from '../../runtime/pages'

export default generatedPages(
  () => import('./repairs'),
  ['repairApplyList', 'repairApplyAdd', 'repairApplyDetail', 'repairApplyUpdate'],
)
