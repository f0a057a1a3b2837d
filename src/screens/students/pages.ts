import { generatedPages } from '../../runtime/pages'
import { pages } from '../../ui/screen/pages'

export default {
  ...generatedPages(
    () => import('./leave'),
    ['dailyStudentLeaveList', 'dailyStudentLeaveAdd', 'dailyStudentLeaveDetail', 'dailyStudentLeaveUpdate'],
  ),
  ...pages({
    studentParentInfoList: [
      () => import('./studentParentInfoList'),
      () => import('./studentParentInfoList.vue'),
    ],
    studentParentInfoAdd: [
      () => import('./studentParentInfoAdd'),
      () => import('./studentParentInfoAdd.vue'),
    ],
    tudentParentInfoEdit: [
      () => import('./tudentParentInfoEdit'),
      () => import('./tudentParentInfoEdit.vue'),
    ],
  }),
}
