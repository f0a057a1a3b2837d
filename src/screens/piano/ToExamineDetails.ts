import { eq, reading } from '../../backend/records'
import { Screen } from '../../ui/screen/Screen'
import { PassedHour } from './PassedHour'
import { firstPage, isDecided, loading, readRows } from './piano'
import type { Application } from './tables'

const approvingStep = [eq('proc_no', '201807040001'), eq('step_no', '1')]

/** One application, with the way to its decision for those who hold the approving role. */
export class ToExamineDetails extends Screen {
  readonly pianoArg?: Application = this.navParams.get('pianoArg')
  private isApprover = false
  private suc = ''

  get canApprove() {
    return this.isApprover && this.suc !== 'succeed' && !isDecided(this.pianoArg ?? {})
  }

  override ionViewDidLoad() {
    void this.app.stage.whileLoading(this.loadUserRoleListData(), loading)
    if (this.pianoArg) void new PassedHour(this.app, this.pianoArg).resume()
    this.subscribe('to_examine_details', ({ suc }) => {
      this.suc = suc
      void this.loadUserRoleListData()
    })
  }

  private async loadUserRoleListData() {
    const ownNumber = await this.app.users.ownNumber()
    if (!ownNumber) return
    const conditions = [eq('user_number', ownNumber), ...approvingStep]
    const roles = await readRows(
      this.api,
      reading('sy_sys_proc_role_user', conditions, { page: firstPage(10) }),
    )
    this.isApprover = roles.length > 0
  }

  async detailshow2() {
    const params = { applyData: this.pianoArg, proc_instance_no: this.navParams.get('proc_instance_no') }
    if (this.pianoArg) await this.api.nativeOpenPage('PianoRoomApproval', params)
  }

  async detailshow3() {
    if (this.pianoArg) await this.api.nativeOpenPage('ProcDetailPage', { ...this.pianoArg })
  }
}
