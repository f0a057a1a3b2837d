import { generatedPages } from '../../runtime/pages'
import { pages } from '../../ui/screen/pages'

export default {
  ...pages({
    TimetableQueryPage: [() => import('./TimetableQueryPage'), () => import('./TimetableQueryPage.vue')],
    TimetableDetailPage: [() => import('./TimetableDetailPage'), () => import('./TimetableDetailPage.vue')],
    TimetableStudentDetailPage: [
      () => import('./TimetableStudentDetailPage'),
      () => import('./TimetableStudentDetailPage.vue'),
    ],
    DepartmentSpecialtyTimetablePage: [
      () => import('./DepartmentSpecialtyTimetablePage'),
      () => import('./DepartmentSpecialtyTimetablePage.vue'),
    ],
    ClassRoom: [() => import('./ClassRoom'), () => import('./ClassRoom.vue')],
    ClassRoomDetails: [() => import('./ClassRoomDetails'), () => import('./ClassRoomDetails.vue')],
  }),
  ...generatedPages(
    () => import('./bookings'),
    ['classroomTakeList', 'classroomTakeDetail', 'classroomTakeAdd'],
  ),
  ...generatedPages(() => import('./classes'), ['DepartmentSpecialtyTimetableDetailPage']),
  ...generatedPages(() => import('./grades'), ['scoreList', 'scoreListDetail']),
}
