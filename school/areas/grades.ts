// The grades of past terms, and the credits earned in them.
import { day, menu, type Area } from '../area'
import type { Row } from '../query'

const students = [
  ['S2001', '张三', '软件技术'],
  ['S2002', '李娜', '软件技术'],
  ['S2004', '陈思雨', '音乐表演'],
] as const

/** The credit of each course, term by term. */
const terms = [
  { 计算机应用基础: 3, 大学语文: 2, 体育一: 1.5, 军事理论: 2, 心理健康教育: 1 },
  { 线性代数: 3.5, 英语听说: 2, 体育二: 1.5, 中国近现代史纲要: 3 },
  {
    ...{
      概率论与数理统计: 3,
      创新创业基础: 2,
      劳动教育: 0.5,
      社会实践: 2,
      数据结构: 4,
      操作系统: 3.5,
      网页设计: 2,
    },
    ...{
      体育三: 1,
      形势与政策: 0.5,
      大学英语三: 2,
      离散数学: 3,
      电子技术: 2.5,
      音乐鉴赏: 1,
      应用文写作: 1.5,
    },
  },
]

export default (): Area => {
  const scores: Row[] = []
  const credits: Row[] = []
  for (const [place, [student_no, student_name, major_name]] of students.entries()) {
    for (const [index, courses] of terms.entries()) {
      const year = new Date().getFullYear() - 2 + Math.floor(index / 2)
      const term = {
        student_no,
        student_name,
        major_name,
        school_year: `${year}-${year + 1}`,
        semester: index % 2 ? '第二学期' : '第一学期',
        create_time: day(180 * (index - terms.length), '10:00'),
      }
      const graded = Object.entries(courses).map(([course_name, course_credit], seq) => ({
        ...term,
        course_name,
        course_credit,
        // One grade has not been entered yet.
        overall_results:
          course_name === '社会实践' ? null : 68 + ((place * 11 + index * 7 + seq * 13 + 18) % 30),
        experimental_score: String(88 + index),
        minor_repair_score: index === 1 ? 82 : null,
        makeupexam_score: null,
      }))
      const earned = graded.reduce(
        (sum, course) => sum + (course.overall_results ? course.course_credit : 0),
        0,
      )
      scores.push(...graded)
      credits.push({ ...term, course_credit_total: earned })
    }
  }
  return {
    tables: {
      srv_rear_score_score_input: scores,
      srv_rear_score_score_input_detail: credits,
      userMenuService: [
        menu('我的成绩', 'scoreList', 'ribbon', {
          sys_name: 'TEACHING',
          app_seq: 404,
          for: students.map(([number]) => number),
        }),
      ],
    },
  }
}
