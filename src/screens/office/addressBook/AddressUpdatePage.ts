import { complaintAbout, firstRow, itself } from '../../../backend/Fact'
import { changing, eq, isAnswered } from '../../../backend/records'
import type { Value } from '../../../backend/tables'
import { write } from '../../../backend/writes'
import { Screen } from '../../../ui/screen/Screen'
import { addressBook, isMissing, noOwnEntry, ownAccount, readEntry } from './people'
import type { Entry } from '../tables'

/** The user's own contact details: staff correct their address-book entry, students their account. */
export class AddressUpdatePage extends Screen {
  /** The form waits for this read, which would otherwise overwrite what the user has typed. */
  user = this.shows((_, isWanted) => this.getCurrUserInfo(isWanted), { as: itself })
  isStaff = false

  private async getCurrUserInfo(isWanted: () => boolean): Promise<Entry | undefined> {
    const { uid, isStudent } = await ownAccount(this.app)
    if (!uid) return undefined
    this.isStaff = !isStudent
    return isStudent ? this.getStudentInfo(uid, isWanted) : this.getUserInfo(uid, isWanted)
  }

  private async getUserInfo(uid: Value, isWanted: () => boolean): Promise<Entry | undefined> {
    const entry = await readEntry(this.api, uid)
    if (entry && !isMissing(entry) && entry.state !== 'FAILURE') return entry
    if (entry && isWanted()) await this.leave(isMissing(entry) ? noOwnEntry : entry.resultMessage)
    return undefined
  }

  private async getStudentInfo(uid: Value, isWanted: () => boolean): Promise<Entry | undefined> {
    const answer = await this.app.users.loadUserStuInfo(uid)
    if (isWanted()) this.api.mention(complaintAbout(answer, { silence: '', empty: '没有您的学生信息' }))
    if (!isAnswered(answer)) return undefined
    const student = firstRow(answer)
    if (!student) return {} // a student without a record can still save a phone number
    const accounts = await this.app.users.loadUserByUid(uid)
    if (!isAnswered(accounts)) return undefined
    const { mobile, email } = firstRow(accounts) ?? {}
    return { ...student, cellphone_no: mobile, email }
  }

  async subUpdate() {
    if (await this.whileSending(this.save())) await this.leave('修改成功')
  }

  /** A column that was neither read nor typed is undefined, so it is not sent and stays as it is. */
  private async save(): Promise<boolean> {
    const { uid, isStudent } = await ownAccount(this.app)
    if (!uid) {
      this.api.presentToast('修改失败')
      return false
    }
    const { email, cellphone_no, phone_no } = this.user.value ?? {}
    const account = { email, mobile: cellphone_no }
    const change = isStudent
      ? changing('userService', [eq('uid', uid)], account)
      : changing(addressBook, [eq('person_id', uid)], { email, cellphone_no, phone_no })
    const { isStored, answer } = await write(this.app, change, { failureTip: '修改失败' })
    const { users } = this.app
    // Later forms are prefilled with the account's phone number.
    if (isStored && isStudent) users.takeOver(uid, account)
    if (!answer && isStudent) void users.loadUser() // the change may have been stored
    return isStored
  }
}
