import { expect, it } from 'vitest'
import { fakeApp, hold, refusal, rows, settled, teacher, type Setup } from '../../testing/fakeApp'
import type { AnswerTable } from '../../testing/fakeNetwork'
import { ReportCode } from './ReportCode'

const student = { uid: '8', user_number: 'S8', user_type: '2' }
const records = 'srv_stu_new_register_record'

async function reportOf(setup: Setup, changes: AnswerTable = {}) {
  const answer: AnswerTable = {
    userService_select: rows(student),
    srv_stu_new_register_step_select: rows(
      { step_serial_no: 0, registe_year: 6, type: '助学贷款' },
      { step_serial_no: 1, registe_year: '6' },
      { step_serial_no: 2, registe_year: 5 },
    ),
    srv_stu_new_register_charge_teacher_select: rows(
      { step_serial_no: 0 },
      { step_serial_no: 1, step_id: 10 },
      { step_serial_no: '1', step_id: 11, staff_id: 'T5', verification_code: 8246 },
    ),
    [`${records}_select`]: rows(),
    srv_stu_aid_financially_green_apply_select: rows({ proc_state: '部门审核' }),
    srv_fin_student_pay_statics_select: rows(),
    [records]: rows(),
    ...changes,
  }
  const fake = fakeApp({ ...setup, answer })
  const report = await fake.open(ReportCode, { user_id: '8' })
  const offered = () => report.stuRegeditStep.map((step) => report.canConfirm(step))
  return { ...fake, answer, report, offered }
}

it('staff confirm a step of a scanned student once: the button stays hidden until the record is read', async () => {
  const { report, answer, offered, written } = await reportOf({ user: teacher })
  expect(report.stuRegeditStep.map(({ isOver }) => isOver)).toEqual([0, 1])
  expect(offered()).toEqual([false, true])

  answer[`${records}_select`] = hold
  await report.subStep(1)
  await settled()
  expect(written(records)).toEqual([
    {
      uid: 'S8',
      register_time: expect.stringMatching(/^\d{4}-\d\d-\d\d \d\d:\d\d:\d\d$/),
      register_status: '1',
      register_type: '二维码',
      school_year: 6,
      staff_id: 'T1',
      step_id: 11,
      remark: '已通过扫描T5的二维码进行确认!',
    },
  ])
  expect(offered()).toEqual([false, false])

  // The button stays hidden after a failed read too, because a second tap would write a second record.
  answer[`${records}_select`] = undefined
  void report.refreshLoaderIndex()
  await settled()
  expect(offered()).toEqual([false, false])
})

it('a record without a response is looked for before the step can be confirmed again', async () => {
  const { report, answer, offered, written } = await reportOf({ user: teacher }, { [records]: undefined })
  const reads = [undefined, hold]
  answer[`${records}_select`] = () => reads.shift()
  await report.subStep(1)
  await settled()
  expect(offered()).toEqual([false, false])

  answer[`${records}_select`] = rows()
  void report.refreshLoaderIndex()
  await settled()
  expect(offered()).toEqual([false, true])

  answer[`${records}_select`] = rows({ step_no: 1 })
  await report.subStep(1)
  await settled()
  expect([offered(), written(records).length]).toEqual([[false, false], 1])
})

it.each([
  ['8246', ['步骤确认成功!'], [undefined]],
  ['8246 ', ['验证码输入错误！'], []],
  ['', ['请输入验证码！'], []],
  [undefined, [], []],
])(
  'after a student has typed the verification code %j, the toasts are %j',
  async (typed, messages, staff) => {
    const { report, toasts, written } = await reportOf({ user: student, replies: { askText: [typed] } })
    await report.subStep(1)
    expect([toasts, written(records).map(({ staff_id }) => staff_id)]).toEqual([messages, staff])
  },
)

it.each([
  [refusal('无权限'), true, 1], // a refusal may be permanent, and must not stop the staff
  [undefined, false, 3],
])(
  'after the response %j to the read of the records, a step can be confirmed: %s',
  async (answer, canConfirm, isOver) => {
    const { offered, report } = await reportOf({ user: teacher }, { [`${records}_select`]: answer })
    expect([offered(), report.stuRegeditStep[1]!.isOver]).toEqual([[false, canConfirm], isOver])
  },
)

it("without the student's account, no records of the student are read, and no step can be confirmed", async () => {
  const { asked, toasts, offered } = await reportOf({}, { userService_select: undefined })
  expect(asked.filter(({ notCache }) => notCache)).toEqual([])
  expect([toasts, offered()]).toEqual([['查询报到步骤异常'], [false, false]])
})
