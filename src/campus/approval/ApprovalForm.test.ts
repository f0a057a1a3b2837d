import { expect, it } from 'vitest'
import type { Response, Row } from '../../backend/records'
import { fakeApp, hold, settled } from '../../testing/fakeApp'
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
