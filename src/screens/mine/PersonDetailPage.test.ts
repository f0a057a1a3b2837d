import { expect, it, vi } from 'vitest'
import { fakeApp, rows } from '../../testing/fakeApp'
import { PersonDetailPage } from './PersonDetailPage'

const columns = `person_name gender qq homep_hone email
  student_no dept_name major_name class_name phone_card room_name`.split(/\s+/)
const rowOf = (value: string) => Object.fromEntries(columns.map((column) => [column, value]))

it('shows "无" for the campus card only after the student record is known', async () => {
  const answers = [undefined, rows({ person_name: '何晨' })]
  const { open } = fakeApp({
    answer: ({ serviceName }) => (serviceName === 'userService_select' ? rows({}) : answers.shift()),
  })
  const screen = await open(PersonDetailPage)
  expect([screen.rows.at(-1)![1], screen.profile.hasFailed]).toEqual(['', true])
  await screen.profile.retry()
  expect([screen.rows.at(-1)![1], screen.profile.hasFailed]).toEqual(['无', false])
})

it('without a connection, shows each value from the right cached record', async () => {
  const { app, open } = fakeApp({ answer: () => undefined })
  vi.spyOn(app.users, 'userBasics', 'get').mockReturnValue(rowOf('person'))
  app.users.userStuInfo = rowOf('student')
  const { rows } = await open(PersonDetailPage)
  const from = (source: string) => rows!.filter(([, value]) => value === source).map(([label]) => label)
  expect(from('person')).toEqual(['姓名:', '性别:', 'QQ:', '手机:', '邮箱:'])
  expect(from('student')).toEqual(['学号:', '系别:', '专业:', '班级:', '校园卡号:'])
})
