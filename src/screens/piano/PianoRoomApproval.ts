import type { Row } from '../../backend/records'
import { ApprovalForm, pass, reject } from '../../campus/approval/ApprovalForm'
import { bookPassed, rejectCompetitors } from './piano'

/** Decides an application. A pass books the hour and rejects the other applications for it. */
export class PianoRoomApproval extends ApprovalForm {
  override turnRows = { user: '转派给', step: '转派到' }
  protected override isDecisionRequired = false

  protected get decisions() {
    return [pass, reject]
  }

  protected override onAccepted({ proc_result }: Row) {
    const { applyData = {}, proc_instance_no } = this.navParams.data
    // Not `after`: closing the screen would cancel it, and leave a passed hour unbooked.
    setTimeout(() => {
      if (proc_result === pass.key) {
        void bookPassed(this.app, applyData)
        void rejectCompetitors(this.app, applyData, proc_instance_no)
      }
      this.app.events.publish('to_examine_details', { suc: 'succeed' })
    }, 1000)
  }
}
