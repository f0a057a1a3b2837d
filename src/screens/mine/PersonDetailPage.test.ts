import { expect, it } from 'vitest'
import { fakeApp } from '../../testing/fakeApp'
import { PersonDetailPage } from './PersonDetailPage'

const columns = `person_name gender qq homep_hone email
  student_no dept_name major_name class_name phone_card room_name`.split(/\s+/)
const rowOf = (value: string) => Object.fromEntries(columns.map((column) => [column, value]))

it('without a connection, takes each line from the cached row that is responsible for it', async () => {
  const { app, open } = fakeApp({ answer: () => undefined })
  Object.assign(app.users, { userBasics: rowOf('person'), userStuInfo: rowOf('student') })
  const { rows } = await open(PersonDetailPage)
  const from = (source: string) => rows!.filter(([, value]) => value === source).map(([label]) => label)
  expect(from('person')).toEqual(['姓名:', '性别:', 'QQ:', '手机:', '邮箱:'])
  expect(from('student')).toEqual(['学号:', '系别:', '专业:', '班级:', '校园卡号:'])
})
