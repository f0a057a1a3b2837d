import { generatedPages } from '../../runtime/pages'
import { pages } from '../../ui/screen/pages'
import type { Value } from '../../backend/tables'
import type { RoomOnDay } from './tables'

declare module '../../backend/stage' {
  interface Params {
    TimetableQueryPage: { class_no: Value; class_name: Value; request_type: 'class_list' }
    TimetableDetailPage: {
      course_section: Value
      day_of_week: string
      class_no: Value
      teacher_id: Value
      cur_date: string
    }
    TimetableStudentDetailPage: { school_year?: Value; school_term?: Value }
    DepartmentSpecialtyTimetablePage: { dept_number: Value }
    ClassRoomDetails: RoomOnDay
  }
}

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
