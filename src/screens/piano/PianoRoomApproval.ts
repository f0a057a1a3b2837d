import type { Finding } from '../../backend/finding'
import type { Row } from '../../backend/records'
import { ApprovalForm, pass, reject } from '../../campus/approval/ApprovalForm'
import { expectHour, inTurn, resumeHours, takeExpected, type DueHour } from './due'
import { decidedState, passed } from './piano'
import type { Application } from './tables'

/** Decides an application. A pass books the hour and rejects the other applications for it. */
export class PianoRoomApproval extends ApprovalForm {
  override turnRows = { user: '转派给', step: '转派到' }
  protected override isDecisionRequired = false
  /** The stored decision, if its response was lost. The form may have been changed since. */
  private found?: string

  protected get decisions() {
    return [pass, reject]
  }

  private get hour(): DueHour {
    const application: Partial<Application> = this.navParams.get('applyData') ?? {}
    const { pianoroom_no, person_no, today, use_begin, use_end, apply_reason, consumption_amount } =
      application
    return {
      use: { pianoroom_no, person_no, today, use_begin, use_end, apply_reason, consumption_amount },
      proc_instance_no: this.navParams.get('proc_instance_no'),
    }
  }

  protected override async decide(data: Row) {
    if (data.proc_result === pass.key) await expectHour(this.app, this.hour)
    return super.decide(data)
  }

  /** Finds the decision by the state of the application, because the opener doesn't read the process. */
  protected override async findDecision(): Promise<Finding> {
    const state = await decidedState(this.app, this.navParams.get('proc_instance_no'))
    if (!state) return state === '' ? 'absent' : undefined
    this.found = state === passed ? pass.key : reject.key
    return { answer: { state: 'SUCCESS', resultMessage: '审批成功' } }
  }

  protected override onAccepted({ proc_result }: Row) {
    if (this.found) void inTurn(() => resumeHours(this.app))
    else if (proc_result === pass.key) void inTurn(() => takeExpected(this.app, this.hour))
    // Not `after`, which ends with the screen: the approver may have left it.
    setTimeout(() => this.app.events.publish('to_examine_details', { suc: 'succeed' }), 1000)
  }
}
