import { generatedPages } from '../../runtime/pages'

export default {
  ...generatedPages(() => import('./boxes'), ['adviceBoxList', 'adviceBoxAdd']),
  ...generatedPages(
    () => import('./advices'),
    ['adviceApplyQueryList', 'adviceApplyQueryAdd', 'adviceApplyQueryDetail'],
  ),
  ...generatedPages(() => import('./replies'), ['adviceReplyQueryAdd', 'adviceReplyQueryDetail']),
}
