import type { Finding } from '../../backend/finding'
import type { Response, Row } from '../../backend/records'
import { ApprovalForm, pass, reject } from '../../campus/approval/ApprovalForm'
import { decidedState, PassedHour } from './PassedHour'
import { passed } from './piano'

/** Decides an application. A pass books the hour and rejects the other applications for it. */
export class PianoRoomApproval extends ApprovalForm {
  override turnRows = { user: '转派给', step: '转派到' }
  protected override isDecisionRequired = false
  private hour = new PassedHour(
    this.app,
    this.navParams.get('applyData') ?? {},
    this.navParams.get('proc_instance_no'),
  )
  /** A decision whose answer was lost. The form may have been changed since. */
  private found?: string

  protected get decisions() {
    return [pass, reject]
  }

  protected override async decide(data: Row) {
    if (data.proc_result === pass.key) await this.hour.expect()
    return super.decide(data)
  }

  /** The opener follows no process, but the application has its state. */
  protected override async findDecision(): Promise<Finding<Response>> {
    const state = await decidedState(this.app, this.navParams.get('proc_instance_no'))
    if (!state) return state === '' ? 'absent' : undefined
    this.found = state === passed ? pass.key : reject.key
    return { answer: { state: 'SUCCESS', resultMessage: '审批成功' } }
  }

  protected override onAccepted({ proc_result }: Row) {
    // Not `after`: closing the screen would cancel it, and leave a passed hour unbooked.
    setTimeout(() => {
      if ((this.found ?? proc_result) === pass.key) void this.hour.carryOut({ isRepeated: !!this.found })
      this.app.events.publish('to_examine_details', { suc: 'succeed' })
    }, 1000)
  }
}
