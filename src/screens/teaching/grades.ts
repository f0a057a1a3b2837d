import { asc, eq } from '../../backend/records'
import { plainDetail, plainList, text } from '../../runtime'
import CourseGrades from './CourseGrades.vue'
import MajorCredits from './MajorCredits.vue'

// A student's credits by major and term, and the grades of one term. Every condition here is mandatory: without
// it the server would answer with other students' grades.

export const scoreList = plainList({
  title: '我的成绩',
  service: 'srv_stu_student_info_basic_one',
  columns: { user_number: text(), student_no: text(), major_name: text() },
  where: [({ user }) => eq('user_number', user.user_number)],
  children: {
    service: 'srv_rear_score_score_input_detail',
    by: { major_name: 'major_name', student_no: 'student_no' },
    orders: [asc('create_time')],
  },
  card: MajorCredits,
  refreshWhenViewEnter: false,
})

const scores = 'srv_rear_score_score_input'

export const scoreListDetail = plainDetail({
  title: '我的成绩',
  service: scores,
  columns: {
    student_no: text(),
    student_name: text(),
    school_year: text(),
    semester: text(),
    minor_repair_score: text('辅修成绩'),
    experimental_score: text('实验成绩'),
    makeupexam_score: text('补考成绩'),
  },
  where: [
    ({ params }) => eq('student_no', params.student_no),
    ({ params }) => eq('school_year', params.school_year),
    ({ params }) => eq('semester', params.semester),
  ],
  main: {
    children: {
      service: scores,
      by: { student_name: 'student_name' },
      where: [
        ({ params }) => eq('school_year', params.school_year),
        ({ params }) => eq('semester', params.semester),
        ({ item }) => eq('student_no', item.student_no),
      ],
    },
    // Without a record no courses are read, and those of an earlier read would stay.
    callbackJs: ({ record, resp }) => resp.data?.length || (record.subCh = []),
  },
  slots: { above: CourseGrades },
  fields: ['minor_repair_score', 'experimental_score', 'makeupexam_score'],
})
