import { expect, it, onTestFinished, vi } from 'vitest'
import type { Response, Row } from '../../backend/records'
import { ProcServ } from '../../backend/workflow'
import { fakeApp, hold, rows, settled } from '../../testing/fakeApp'
import { ApprovalForm } from './ApprovalForm'

/** A step that can only be passed, with its own request data and follow-up. */
class LastStep extends ApprovalForm {
  override proc_result = 'pass'
  protected override readsDecisions = false
  protected decisions = []
  accepted: Row[] = []

  protected override decisionData() {
    return { proc_result: this.proc_result, remark: this.remark }
  }

  protected override async serviceData() {
    return []
  }

  protected override onAccepted(sent: Row) {
    this.accepted.push(sent)
  }
}

const data = { proc_result: 'pass', remark: '同意' }
const movedOn = ['这一步已经处理，请返回查看']

it.each<[Response | undefined, Row[]]>([
  [{ state: 'SUCCESS' }, [data]],
  [{ state: 'FAILURE' }, []],
  [undefined, []],
])('runs the follow-up only after a success, even if the approver has left: %j', async (answer, accepted) => {
  const { open, asked, held } = fakeApp({ answer: () => hold })
  const screen = await open(LastStep, { proc_instance_no: 'P1' })
  screen.remark = '同意'
  void screen.publicCall()
  await settled()
  screen.remark = '再想想'
  screen.end()
  await held[0]!.release(answer)

  expect(asked).toEqual([
    { proc_instance_no: 'P1', queryMethod: 'approval', action_type: 'submit', data, service_data: [] },
  ])
  expect(screen.accepted).toEqual(accepted)
})

it('sends no decision if another form has decided the step meanwhile', async () => {
  const { open, asked, held, seen } = fakeApp({ answer: () => hold })
  const first = await open(LastStep, { proc_instance_no: 'P1' })
  const second = await open(LastStep, { proc_instance_no: 'P1' })
  void first.publicCall()
  await settled()
  await held[0]!.release({ state: 'SUCCESS' })
  void second.publicCall()
  await settled()
  expect(seen).toContainEqual(expect.stringContaining('没有重复提交'))
  expect([asked.length, first.accepted.length, second.accepted.length]).toEqual([1, 1, 0])
})

it.each([
  ['', false],
  [', even if the first form was closed before the response', true],
])('sends a second decision if the process has returned to the step%s', async (_, isLeft) => {
  const { open, asked } = fakeApp()
  for (let time = 0; time < 2; time++) {
    const form = await open(LastStep, { proc_instance_no: 'P1' })
    void form.publicCall()
    if (isLeft) form.end()
    await settled()
  }
  expect(asked).toHaveLength(2)
})

it.each([
  ['the same form does not decide the next step', true, 1],
  ['a form that is opened at the next step decides it', false, 2],
])('after a decision without a response, %s', async (_, isSameForm, sent) => {
  let isLost = true
  const { app, open, asked } = fakeApp({ answer: () => (isLost ? undefined : rows({ step_no: 2 })) })
  const procServ = Object.assign(new ProcServ(app), { proc_instance_no: 'P1', biz_no: 'B1' })
  const params = { proc_instance_no: 'P1', previousPage: { procServ } }
  procServ.instanceInfo = { step_no: 1 }
  const form = await open(LastStep, params)
  void form.publicCall()
  await settled()

  isLost = false
  await procServ.loadProcInstanceDataInfo() // as the opener does when a swipe back uncovers it
  void (isSameForm ? form : await open(LastStep, params)).publicCall()
  await settled()
  expect(asked.filter(({ queryMethod }) => queryMethod === 'approval')).toHaveLength(sent)
})

it.each([
  ['sends the decision at once if the step was read just now', 0, 2, 1, [], []],
  ['reads the step again if it was read minutes ago', 6, 1, 1, ['srv_proc_instance_service_select'], []],
  ['sends nothing if the step was decided meanwhile', 6, 2, 0, ['srv_proc_instance_service_select'], movedOn],
])('%s', async (_, minutes, step_no, sent, reads, told) => {
  vi.useFakeTimers({ toFake: ['Date'] })
  onTestFinished(() => void vi.useRealTimers())
  const answer = { srv_proc_instance_service_select: rows({ step_no: 1 }), approval: { state: 'SUCCESS' } }
  const { app, open, asked, seen } = fakeApp({ answer })
  const procServ = Object.assign(new ProcServ(app), { proc_instance_no: 'P1', biz_no: 'B1' })
  await procServ.loadProcInstanceDataInfo()
  const form = await open(LastStep, { proc_instance_no: 'P1', previousPage: { procServ } })
  vi.setSystemTime(Date.now() + minutes * 60_000)
  answer.srv_proc_instance_service_select = rows({ step_no })
  asked.length = 0
  void form.publicCall()
  await settled()
  const decisions = asked.filter(({ queryMethod }) => queryMethod === 'approval')
  const others = asked.filter((query) => !decisions.includes(query)).map(({ serviceName }) => serviceName)
  expect([decisions.length, others, seen]).toEqual([sent, reads, told])
})

/**
 * A fake server on which step 1 of a process is decided, by the user or by somebody else. The response to the first
 * decision is lost, or late.
 */
function losing(
  proc_result: string,
  { by = '王', goesOn = true, isLate = false, at = new Date(), approval = 'no' } = {},
) {
  const records: Row[] = []
  const late: (() => void)[] = []
  const decided: unknown[] = []
  let step_no = 1
  const fake = fakeApp({
    answer: ({ queryMethod, serviceName, data }) => {
      if (serviceName === 'srv_proc_record_service_select') return rows(...records)
      if (queryMethod !== 'approval') return { ...rows({ step_no }), approval }
      decided.push((data as Row).proc_result)
      if (decided.length > 1) return { state: 'SUCCESS' }
      records.push({ step_no, proc_result, user_disp: by, create_time: at.toISOString() })
      if (goesOn) step_no++
      return isLate ? new Promise<Row>((end) => late.push(() => end({ state: 'SUCCESS' }))) : undefined
    },
  })
  const procServ = Object.assign(new ProcServ(fake.app), { proc_instance_no: 'P1', biz_no: 'B1' })
  procServ.instanceInfo = { step_no: 1 }
  const open = () => fake.open(LastStep, { proc_instance_no: 'P1', previousPage: { procServ } })
  return { ...fake, open, procServ, decided, late }
}

it.each([
  ['the approver has passed the step', 'pass', {}, '审批成功'],
  ['the approver has forwarded the step, which stays where it is', 'turn', { goesOn: false }, '审批成功'],
  ['the same, and the server names no right', 'turn', { goesOn: false, approval: '' }, '审批成功'],
  ['somebody else has rejected the step', 'reject', { by: '李' }, '您的审批没有生效'],
])('without a response, finds the outcome in the step record: %s', async (_, proc_result, school, told) => {
  const { open, seen, decided } = losing(proc_result, school)
  const form = await open()
  form.proc_result = proc_result === 'turn' ? 'turn' : 'pass'
  await form.publicCall()
  expect(seen[0]).toContain(told)
  await form.publicCall() // a second decision would count for the next step
  expect(decided).toHaveLength(1)
})

it('does not mistake an earlier approval for the lost one while the step still waits for the approver', async () => {
  const { open, seen, decided } = losing('pass', { goesOn: false, approval: 'yes' })
  const form = await open()
  await form.publicCall()
  expect(seen).toEqual(['没有收到答复，请稍候再试'])
  await form.publicCall()
  expect(decided).toEqual(['pass', 'pass'])
})

it('does not send a repeated decision to the next step if the outcome of the first one is unclear', async () => {
  const anHourAgo = new Date(Date.now() - 60 * 60 * 1000) // the phone's clock is an hour off
  const { open, seen, decided } = losing('pass', { at: anHourAgo })
  const form = await open()
  await form.publicCall()
  await form.publicCall()
  expect(seen).toContainEqual(expect.stringContaining('仍要再次提交吗'))
  expect(seen.at(-1)).toBe('这一步已经处理，请返回查看')
  expect(decided).toEqual(['pass'])
})

it('warns the approver once, before the next step, if the outcome of the last decision is unclear', async () => {
  const { open, procServ, seen } = losing('pass', { at: new Date(Date.now() - 60 * 60 * 1000) })
  const first = await open()
  await first.publicCall()
  first.end()
  await procServ.loadProcInstanceDataInfo()
  const before = seen.length
  for (let forms = 0; forms < 2; forms++) (await open()).end()
  expect(seen.slice(before)).toEqual([expect.stringContaining('的审批可能已经生效，请先查看现在的步骤')])
})

it.each([
  ['tells the approver that the last one took effect', 0, ['审批已经生效，请先查看现在的步骤']],
  ['says nothing about a decision of the day before', 24, []],
])('before the next decision, %s', async (_, hours, told) => {
  const { open, procServ, seen, decided, late } = losing('pass', { isLate: true })
  const first = await open()
  void first.publicCall()
  await settled()
  first.end()
  late[0]!()
  await procServ.loadProcInstanceDataInfo()
  await settled()
  const before = seen.length
  vi.useFakeTimers({ toFake: ['Date'], now: Date.now() + hours * 60 * 60 * 1000 })
  const second = await open()
  vi.useRealTimers()
  expect(seen.slice(before)).toEqual(told.map((text) => expect.stringContaining(text)))
  second.proc_result = 'reject'
  await second.publicCall()
  expect(decided).toEqual(['pass', 'reject'])
})
