import { asc, eq, textOf } from '../../backend/records'
import { plainList, text } from '../../runtime'

/** The classes of one major and enrolment year, each with its timetable. */
export const DepartmentSpecialtyTimetableDetailPage = plainList({
  title: ({ params }) => `${textOf(params.enrollment_year)}级${textOf(params.major_name)}专业`,
  service: 'srv_stu_class_info_basic',
  columns: { enrollment_year: text(), major_id: text(), class_no: text(), class_name: text() },
  where: [
    ({ params }) => eq('enrollment_year', params.enrollment_year),
    ({ params }) => eq('major_id', params.major_no),
  ],
  orders: [asc('major_id')],
  card: { head: 'class_name' },
  detail: ({ ctrl, item: { class_no, class_name } }) =>
    ctrl.api.nativeOpenPage('TimetableQueryPage', { class_no, class_name, request_type: 'class_list' }),
  refreshWhenViewEnter: false,
})
