import { expect, it } from 'vitest'
import type { Query, Response, Row } from '../../backend/records'
import type { Services } from '../../backend/services'
import { NavParams } from '../../ui/Screen'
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

const settled = () => new Promise((resolve) => setTimeout(resolve))
const data = { proc_result: 'pass', remark: '同意' }

it.each<[Response | undefined, Row[]]>([
  [{ state: 'SUCCESS' }, [data]],
  [{ state: 'FAILURE' }, []],
  [undefined, []],
])('after the answer %j to an approver who has left, the sequel gets %j', async (answer, accepted) => {
  const sent: Query[] = []
  let respond = () => {}
  const post = (query: Query) => (sent.push(query), new Promise((end) => (respond = () => end(answer))))
  const app = { api: { post, presentToast() {} } } as unknown as Services
  const screen = new LastStep(app, new NavParams({ proc_instance_no: 'P1' }))
  screen.ionViewDidLoad()
  screen.remark = '同意'
  void screen.publicCall()
  await settled()
  screen.remark = '再想想'
  screen.end()
  respond()
  await settled()
  screen.end()

  expect(sent).toEqual([
    { proc_instance_no: 'P1', queryMethod: 'approval', action_type: 'submit', data, service_data: [] },
  ])
  expect(screen.accepted).toEqual(accepted)
})
