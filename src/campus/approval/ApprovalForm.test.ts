import { expect, it } from 'vitest'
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

it.each<[Response | undefined, Row[]]>([
  [{ state: 'SUCCESS' }, [data]],
  [{ state: 'FAILURE' }, []],
  [undefined, []],
])('after the answer %j to an approver who has left, the sequel gets %j', async (answer, accepted) => {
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

it('a form that stood open while another decided leaves the next step alone', async () => {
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
  ['the same form leaves the next step alone', true, 1],
  ['a form that was opened at the next step decides it', false, 2],
])('after a lost answer %s', async (_, isSameForm, sent) => {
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
