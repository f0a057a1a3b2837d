import { eq, isAnswered } from '../../../backend/records'
import type { SysUser } from '../../../backend/users'
import { Screen } from '../../../ui/screen/Screen'
import { type Card, cardOfAccount, cardOfEntry, isMissing, readEntry, readOne } from './people'

/** One person's card, with a button that calls the mobile number. */
export class AddressDetailPage extends Screen {
  /** Otherwise the person is an account, which has no landline, department and address. */
  isEntry = String(this.navParams.get('type')) === '1'
  user: Card = {}

  override ionViewDidLoad() {
    const uid = this.navParams.get('uid')
    void this.showOnceRead(() => (this.isEntry ? this.getUserInfo(uid) : this.getAccount(uid)))
  }

  private async getUserInfo(uid: string): Promise<boolean> {
    const isWanted = this.asking('person')
    const entry = await readEntry(this.api, uid)
    if (!entry || !isWanted()) return false
    if (isMissing(entry)) await this.leave('没有当前用户的信息!')
    else if (entry.state === 'FAILURE') this.api.mention(entry.resultMessage)
    else this.user = cardOfEntry(entry)
    return !isMissing(this.user)
  }

  private async getAccount(uid: string): Promise<boolean> {
    const answer = await this.app.users.loadUserByUid(uid)
    const account = answer?.data?.[0]
    if (account) void this.getStudentInfo(account)
    return isAnswered(answer)
  }

  /** The account is enough to call the person; name and gender follow. */
  private async getStudentInfo(account: SysUser) {
    this.user = cardOfAccount(account)
    const student = await readOne(
      this.api,
      'srv_stu_student_info_basic_one',
      eq('user_number', account.user_number),
    )
    this.user = cardOfAccount(account, student)
  }

  callPhone() {
    const { cellphone_no } = this.user
    if (cellphone_no) this.app.device.dialer.call(cellphone_no)
    else this.api.presentToast('暂无对方手机号码!')
  }
}
