import { eq, type Row } from '../../../backend/records'
import { Screen } from '../../../ui/Screen'
import { addressBook, isMissing, isRefusal, noOwnEntry, ownAccount, readEntry } from './people'

/** The user's own contact details: staff correct their address-book entry, students their account. */
export class AddressUpdatePage extends Screen {
  user: Row = {}
  isStaff = false
  private isSaving = false

  override ionViewDidLoad() {
    void this.showOnceRead(() => this.getCurrUserInfo())
  }

  private async getCurrUserInfo(): Promise<boolean> {
    const isWanted = this.asking('own entry')
    const { uid, isStudent } = await ownAccount(this.app)
    if (!uid) return false
    this.isStaff = !isStudent
    return isStudent ? this.getStudentInfo(uid, isWanted) : this.getUserInfo(uid, isWanted)
  }

  private async getUserInfo(uid: string, isWanted: () => boolean) {
    const entry = await readEntry(this.api, uid)
    if (!entry || !isWanted()) return false
    if (isMissing(entry)) await this.leave(noOwnEntry)
    else if (isRefusal(entry)) await this.leave(entry.resultMessage)
    else this.user = entry
    return !isMissing(this.user)
  }

  private async getStudentInfo(uid: string, isWanted: () => boolean) {
    const answer = await this.app.users.loadUserStuInfo(uid)
    if (!answer || !isWanted()) return false
    const isRefused = answer.state === 'FAILURE'
    const student = answer.data?.[0]
    if (isRefused || !student) {
      this.api.presentToast(isRefused ? answer.resultMessage : '没有您的学生信息')
      return !isRefused
    }
    const account = await this.app.users.loadUserByUid(uid)
    if (account) this.user = { ...student, cellphone_no: account.mobile, email: account.email }
    return !!account
  }

  async subUpdate() {
    if (this.isSaving) return
    this.isSaving = true
    const isStored = await this.save()
    this.isSaving = false
    if (isStored) await this.leave('修改成功')
    else this.api.presentToast('修改失败')
  }

  /** A column that was neither read nor typed is undefined, so it is not sent and stays as it is. */
  private async save(): Promise<boolean> {
    const { uid, isStudent } = await ownAccount(this.app)
    if (!uid) return false
    const { email, cellphone_no, phone_no } = this.user
    const change = isStudent
      ? { serviceName: 'userService', data: [{ email, mobile: cellphone_no }], condition: [eq('uid', uid)] }
      : {
          serviceName: addressBook,
          data: [{ email, cellphone_no, phone_no }],
          condition: [eq('person_id', uid)],
        }
    const answer = await this.api.post({ ...change, interfaceName: 'update', queryMethod: 'commonUpdate' })
    return answer?.state === 'SUCCESS'
  }
}
