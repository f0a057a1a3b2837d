import { generatedPages } from '../../runtime/pages'
import { pages } from '../../ui/screen/pages'
import type { Slot } from './guardians'
import type { GuardianRecord } from './tables'

declare module '../../backend/stage' {
  interface Params {
    studentParentInfoAdd: { arg: 'update'; num: Slot; item: GuardianRecord }
  }
}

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
