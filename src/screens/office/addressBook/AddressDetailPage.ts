import { firstRow } from '../../../backend/Fact'
import { eq, isAnswered, type Response } from '../../../backend/records'
import type { SysUser } from '../../../backend/users'
import { Screen } from '../../../ui/screen/Screen'
import { type Card, cardOfAccount, cardOfEntry, isMissing, readEntry, readOne } from './people'

/** One person's card, with a button that calls the mobile number. */
export class AddressDetailPage extends Screen<'AddressDetailPage'> {
  /** Whether the person is an entry of the address book. An account has no landline, department or address. */
  isEntry = String(this.navParams.get('type')) === '1'
  user = this.shows((_, isWanted) => (this.isEntry ? this.getUserInfo(isWanted) : this.getAccount()), {
    as: firstRow,
  })

  private async getUserInfo(isWanted: () => boolean): Promise<Response<Card> | undefined> {
    const entry = await readEntry(this.api, this.navParams.get('uid'))
    if (!entry || !isWanted()) return undefined
    if (isMissing(entry)) return void (await this.leave('没有当前用户的信息!'))
    this.api.mention(entry.resultMessage)
    return entry.state === 'FAILURE' ? undefined : { data: [cardOfEntry(entry)] }
  }

  private async getAccount(): Promise<Response<Card> | undefined> {
    const answer = await this.app.users.loadUserByUid(this.navParams.get('uid'))
    if (!isAnswered(answer)) return undefined
    const account = firstRow(answer)
    if (!account) return { data: [] }
    void this.getStudentInfo(account)
    return { data: [cardOfAccount(account)] }
  }

  /** Adds the name and the gender. The account already shows, because its phone number is enough to make a call. */
  private async getStudentInfo(account: SysUser) {
    const student = await readOne(
      this.api,
      'srv_stu_student_info_basic_one',
      eq('user_number', account.user_number),
    )
    this.user.set(cardOfAccount(account, student))
  }

  callPhone() {
    const { cellphone_no } = this.user.value ?? {}
    if (cellphone_no) this.app.device.dialer.call(cellphone_no)
    else this.api.presentToast('暂无对方手机号码!')
  }
}
