import { expect, it } from 'vitest'
import { eq } from '../../backend/records'
import { fakeApp, hold, rows, settled } from '../../testing/fakeApp'
import { scoreList, scoreListDetail } from './grades'

const term = { student_no: 'S1', school_year: '2017-2018', semester: '第二学期' }

it('each major shows its own terms, which are read only with the keys of the major and the student', async () => {
  const majors = rows(
    { id: 1, major_name: '会计', student_no: 'S1' },
    { id: 2, major_name: '音乐', student_no: 'S1' },
    { id: 3, major_name: '', student_no: 'S1' },
    { id: 4, major_name: '法学', student_no: null },
  )
  const { open, held } = fakeApp({
    answer: { srv_stu_student_info_basic_one_select: majors, srv_rear_score_score_input_detail_select: hold },
  })
  const screen = await open(scoreList)
  await held[1]!.release(rows({ course_credit_total: 2 }))
  await held[0]!.release(rows({ course_credit_total: 1 }))
  expect(held.map(({ query }) => query.condition)).toEqual(
    ['会计', '音乐'].map((name) => [eq('major_name', name), eq('student_no', 'S1')]),
  )
  expect(screen.list!.rows.map(({ subCh }) => subCh)).toEqual([
    [{ course_credit_total: 1 }],
    [{ course_credit_total: 2 }],
    [],
    [],
  ])
})

it.each(Object.keys(term))('no grades are read without %s', async (key) => {
  const { open, asked } = fakeApp()
  await open(scoreListDetail, { ...term, [key]: null })
  expect(asked).toEqual([])
})

it('the courses are read after the record, and disappear if the record is no longer found', async () => {
  const { open, held } = fakeApp({ answer: () => hold })
  const screen = await open(scoreListDetail, term)
  await held[0]!.release(rows({ student_name: '张三', student_no: 'S1', experimental_score: '90' }))
  expect(held[1]!.query).toMatchObject({
    condition: [
      eq('student_name', '张三'),
      eq('school_year', '2017-2018'),
      eq('semester', '第二学期'),
      eq('student_no', 'S1'),
    ],
    page: { pageNo: 1, rownumber: 10 },
  })
  await held[1]!.release(rows({ course_name: '体育' }))
  expect(screen.mainModel.subCh).toEqual([{ course_name: '体育' }])

  void screen.refreshLoaders()
  await settled()
  await held[2]!.release(rows())
  expect([screen.mainModel.subCh, screen.mainModel.experimental_score, held.length]).toEqual([[], '90', 3])
})

it('a term shows all its courses, even if they fill several pages', async () => {
  const courses = Array.from({ length: 12 }, (_, id) => ({ id }))
  const { open } = fakeApp({
    answer: ({ queryMethod, page }) =>
      queryMethod === 'selectOne'
        ? rows({ student_name: '张三', student_no: 'S1' })
        : { ...rows(...courses.slice(page!.pageNo * 10 - 10, page!.pageNo * 10)), page: { total: 12 } },
  })
  const screen = await open(scoreListDetail, term)
  await settled()
  expect(screen.mainModel.subCh).toEqual(courses)
})
