import { generatedPages } from '../../runtime/pages'
import { pages } from '../../ui/screen/pages'
import type { Value } from '../../backend/tables'

declare module '../../backend/stage' {
  interface Params {
    Attendancedetail: { currentDate: Value; employee_id: Value }
  }
}

export default {
  ...generatedPages(
    () => import('./leave'),
    ['tchQingjiaInfoList', 'tchQingjiaInfoAdd', 'tchQingjiaInfoDetail', 'tchQingjiaInfoUpdate'],
  ),
  ...generatedPages(
    () => import('./trips'),
    ['businessTripInfoList', 'businessTripInfoAdd', 'businessTripInfoDetail', 'businessTripInfoUpdate'],
  ),
  ...generatedPages(
    () => import('./seals'),
    ['sealApplyList', 'sealApplyAdd', 'sealApplyDetail', 'sealApplyUpdate'],
  ),
  ...pages({
    TeachApprovalPage: [() => import('./TeachApprovalPage'), () => import('./TeachApprovalPage.vue')],
    Attendance: [() => import('./Attendance'), () => import('./Attendance.vue')],
    Attendancedetail: [() => import('./Attendancedetail'), () => import('./Attendancedetail.vue')],
  }),
}
