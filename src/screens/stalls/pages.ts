import { generatedPages } from '../../runtime/pages'

export default generatedPages(
  () => import('./stalls'),
  ['marketstallInfoList', 'marketstallInfoAdd', 'marketstallInfoDetail', 'marketstallInfoUpdate'],
)
