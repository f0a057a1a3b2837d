import { changing, eq } from '../../../backend/records'
import { write } from '../../../backend/writes'
import { Screen } from '../../../ui/screen/Screen'
import { addressBook, isMissing, isRefusal, noOwnEntry, ownAccount, readEntry } from './people'
import type { Entry } from '../tables'

/** The user's own contact details: staff correct their address-book entry, students their account. */
export class AddressUpdatePage extends Screen {
  user: Entry = {}
  isStaff = false

  override ionViewDidLoad() {
    // The form waits for the read, which would overwrite what was typed. After a failure it still saves new values.
    void this.showOnceRead(() => this.getCurrUserInfo().then(() => true))
  }

  private async getCurrUserInfo() {
    const isWanted = this.asking('own entry')
    const { uid, isStudent } = await ownAccount(this.app)
    if (!uid) return
    this.isStaff = !isStudent
    await (isStudent ? this.getStudentInfo(uid, isWanted) : this.getUserInfo(uid, isWanted))
  }

  private async getUserInfo(uid: string, isWanted: () => boolean) {
    const entry = await readEntry(this.api, uid)
    if (!entry || !isWanted()) return
    if (isMissing(entry)) await this.leave(noOwnEntry)
    else if (isRefusal(entry)) await this.leave(entry.resultMessage)
    else this.user = entry
  }

  private async getStudentInfo(uid: string, isWanted: () => boolean) {
    const answer = await this.app.users.loadUserStuInfo(uid)
    if (!answer || !isWanted()) return
    if (answer.state === 'FAILURE') return this.api.mention(answer.resultMessage)
    const student = answer.data?.[0]
    if (!student) return this.api.mention('没有您的学生信息')
    const account = (await this.app.users.loadUserByUid(uid))?.data?.[0]
    if (account) this.user = { ...student, cellphone_no: account.mobile, email: account.email }
  }

  async subUpdate() {
    if (this.isSending) return
    if (await this.whileSending(this.save())) await this.leave('修改成功')
  }

  /** A column that was neither read nor typed is undefined, so it is not sent and stays as it is. */
  private async save(): Promise<boolean> {
    const { uid, isStudent } = await ownAccount(this.app)
    if (!uid) {
      this.api.presentToast('修改失败')
      return false
    }
    const { email, cellphone_no, phone_no } = this.user
    const change = isStudent
      ? changing('userService', [eq('uid', uid)], { email, mobile: cellphone_no })
      : changing(addressBook, [eq('person_id', uid)], { email, cellphone_no, phone_no })
    return (await write(this.app, change, { successBy: 'state', failureTip: '修改失败' })).isStored
  }
}
