import { expect, it } from 'vitest'
import type { Row } from '../../backend/records'
import { fakeApp, hold, refusal, rows, settled, teacher } from '../../testing/fakeApp'
import { fillIn, objectionTo, type Guardian } from './guardians'
import { dailyStudentLeaveAdd, dailyStudentLeaveList } from './leave'
import { studentParentInfoAdd } from './studentParentInfoAdd'
import { studentParentInfoList } from './studentParentInfoList'
import { tudentParentInfoEdit } from './tudentParentInfoEdit'

const service = 'srv_information_collection_student_guardians'
const noAnswer = '请求或网络异常，请稍候再试!'
const father = { name: '张强', appellation: '父亲', identity_card_type: '其他', identity_no: 'X' }

it('the leave form is prefilled when the student record arrives late, and keeps what the user has typed', async () => {
  const { app, open } = fakeApp({ user: { ...teacher, mobile: '138' } })
  const screen = await open(dailyStudentLeaveAdd)
  screen.field('home_phone').value = '123'
  app.users.userStuInfo = { class_name: '1班', home_phone: '999', phone_card: '6217' }
  expect(screen.record).toEqual({
    uid: '7',
    student_name: 'T1',
    class_name: '1班',
    home_phone: '123',
    mobile_phone: '138',
  })
})

it("the first read already has the type of its tab, so that a school does not send everybody's leaves", async () => {
  const { open, asked } = fakeApp()
  await open(dailyStudentLeaveList)
  expect(asked[0]).toMatchObject({ proc_data_type: 'myall' })
})

it('a leave is not submitted without the student record, which the button reads again if it is missing', async () => {
  const answers = [undefined, undefined, rows({ student_no: 'N1', class_name: '1班' })]
  const { open, written, toasts } = fakeApp({
    user: { uid: '7', user_number: 'S1', user_type: '2' },
    answer: {
      srv_stu_student_info_basic_one_select: () => answers.shift(),
      srv_stu_daily_student_leave: { state: 'SUCCESS' },
    },
  })
  const screen = await open(dailyStudentLeaveAdd)
  const period = { leave_start_date: '2019-05-10 08:00:00', leave_end_date: '2019-05-11 08:00:00' }
  Object.assign(screen.record, { ...period, leave_type: '事假', home_phone: '1', leave_reason: '回家' })
  await screen.onActionClick('apply')
  expect([toasts, written('srv_stu_daily_student_leave')]).toEqual([['没有收到答复，请稍候再试'], []])
  await screen.onActionClick('apply')
  expect(written('srv_stu_daily_student_leave')).toMatchObject([{ student_no: 'N1', class_name: '1班' }])
})

it.each<[Guardian, string | undefined]>([
  [{ name: '', appellation: '0' }, '请输入家长姓名!'],
  [{ appellation: '0', identity_no: '' }, '请选择家长称谓!'],
  [{ identity_card_type: null }, '请选择家长证件类型!'],
  [{ identity_no: '' }, '请输入家长身份证号!'],
  [{ name: ' ' }, undefined],
])('the check of a guardian with %j returns %s', (change, expected) => {
  expect(objectionTo({ ...father, ...change })).toBe(expected)
})

it.each<[Row, Row, Row]>([
  [{ stu_no: '' }, { student_no: 'S1' }, { stu_no: 'S1', approved_student_no: 'S1' }],
  [{ approval_certificate_number: '2' }, { identity_no: '1' }, { stu_identity_no: '1' }],
  [
    { student_card_type: null, approved_document_type: '0' },
    { identity_type: '其他' },
    { student_card_type: '其他' },
  ],
  [{}, { name: null }, {}],
])('the record %j is filled in from %j with %j', (record, held, expected) => {
  expect(fillIn(record, held)).toEqual(expected)
})

it.each<[Row | undefined, Row | undefined, number, boolean, string[]]>([
  [rows({ stu_id: '7' }), rows(), 0, true, []],
  [rows(), rows(), 1, true, []],
  [rows(), refusal('已满'), 1, false, ['已满']],
  [rows(), undefined, 1, false, [noAnswer]],
  [{ ...refusal('无权'), data: [] }, rows(), 0, false, ['无权']],
  [undefined, rows(), 0, false, []], // the panel shows the failure
])(
  'after the read %j and the write response %j, %i records are created',
  async (read, created, count, isEditable, told) => {
    const { open, written, toasts } = fakeApp({ answer: { [`${service}_select`]: read, [service]: created } })
    const screen = await open(studentParentInfoList)
    expect(written(service)).toEqual(Array(count).fill({ stu_id: '7' }))
    expect([screen.record.isKnown, toasts]).toEqual([isEditable, told])
  },
)

it.each([studentParentInfoList, tudentParentInfoEdit])(
  'without a uid, nothing is read (%#)',
  async (Class) => {
    const { open, asked, toasts } = fakeApp({ user: { user_number: 'S1' } })
    await open<studentParentInfoList | tudentParentInfoEdit>(Class)
    expect([asked, toasts]).toEqual([[], ['用户信息异常,请稍候再试!']])
  },
)

it.each<[Row | undefined, string]>([
  [refusal('已锁定'), '已锁定'],
  [undefined, noAnswer],
])('a save or removal with the response %j shows the reason and changes nothing', async (answer, text) => {
  const item = { guardians1_name: '张强' }
  const { open, seen } = fakeApp({
    answer: { [`${service}_select`]: rows(item), [service]: answer },
  })
  const list = await open(studentParentInfoList)
  await list.remove(1)
  const form = await open(studentParentInfoAdd, { arg: 'update', num: 1, item })
  Object.assign(form.guardian, father, { name: '张伟' })
  await form.update()
  await (await open(tudentParentInfoEdit)).update()

  expect(seen).toEqual([text, text, text])
  expect([list.guardians[0]!.name, item.guardians1_name, form.guardian.name]).toEqual([
    '张强',
    '张强',
    '张伟',
  ])
})

it.each<[string, Row | undefined, string, boolean]>([
  ['a saved change is shown at once', rows(), '张建国', true],
  ['a save without a response is marked as uncertain', undefined, '张强', true],
  ['a refused save changes nothing', refusal('已锁定'), '张强', false],
])('%s, even if the next read gets no response', async (_, answer, name, isStale) => {
  const reads = [rows({ guardians1_name: '张强', stu_id: '7' })]
  const { open } = fakeApp({ answer: { [`${service}_select`]: () => reads.shift(), [service]: answer } })
  const list = await open(studentParentInfoList)
  const form = await open(studentParentInfoAdd, { arg: 'update', num: 1, item: list.record.value })
  Object.assign(form.guardian, father, { name: '张建国' })
  await form.update()
  await settled()
  expect([list.guardians[0]!.name, list.record.isStale]).toEqual([name, isStale])
})

it('identity data can be saved only after the read, and include a student record that arrives later', async () => {
  const { open, held, written, seen, kept } = fakeApp({
    user: { uid: '7', user_number: 'S1', user_type: '2' },
    answer: {
      [`${service}_select`]: hold,
      srv_stu_student_info_basic_one_select: hold,
      [service]: rows(),
    },
  })
  const screen = await open(tudentParentInfoEdit)
  await screen.update()
  await held[0]!.release(rows({ guardians1_name: '张强', entrance_date: '2019-09-01T00:00:00Z' }))
  screen.record.value!.approval_certificate_number = '990102'
  await held[1]!.release(rows({ name: '张三', identity_no: '990101' }))
  await screen.update()

  expect(written(service)).toEqual([
    {
      stu_name: '张三',
      stu_identity_no: '990101',
      approval_certificate_number: '990102',
      entrance_date: '2019-09-01',
    },
  ])
  expect(seen).toEqual(['保存成功!', 'closed'])
  expect(JSON.stringify(kept)).not.toContain('9901')
})
