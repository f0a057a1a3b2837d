import { eq, reading } from '../../backend/records'
import { Screen } from '../../ui/screen/Screen'
import { firstPage, isDecided, read } from './piano'

const approvingStep = [eq('proc_no', '201807040001'), eq('step_no', '1')]

/** One application. Approvers can open its approval form here. */
export class ToExamineDetails extends Screen<'ToExamineDetails'> {
  readonly pianoArg = this.navParams.get('pianoArg')
  /** The user's roles for the approval step. Any row means that the user can decide it. */
  roles = this.shows(() => this.readRoles())
  private isDecided = isDecided(this.pianoArg ?? {})

  get canApprove() {
    return !!this.roles.value?.length && !this.isDecided
  }

  override ionViewDidLoad() {
    this.subscribe('to_examine_details', () => {
      this.isDecided = true
      void this.roles.refresh()
    })
  }

  private async readRoles() {
    const ownNumber = await this.app.users.ownNumber()
    const conditions = [eq('user_number', ownNumber), ...approvingStep]
    return ownNumber
      ? read(this.api, reading('sy_sys_proc_role_user', conditions, { page: firstPage(10) }))
      : undefined
  }

  async detailshow2() {
    const params = { applyData: this.pianoArg, proc_instance_no: this.navParams.get('proc_instance_no') }
    if (this.pianoArg) await this.api.nativeOpenPage('PianoRoomApproval', params)
  }

  async detailshow3() {
    if (this.pianoArg) await this.api.nativeOpenPage('ProcDetailPage', { ...this.pianoArg })
  }
}
