import { askPasswordServer } from '../../backend/passwords'
import { eq, reading } from '../../backend/records'
import { outOfOrder, WalletScreen } from './WalletScreen'

type Step = 'old' | 'new' | 'repeat'

/** Sets, changes or resets the payment password: six digits, typed on the screen's own keys. */
export class ModifyPayPassPage extends WalletScreen {
  /** A password is set already, so the old one is asked for first. */
  isShowOldPass = false
  step: Step = 'new'
  /** The digits of the present entry. */
  pwdStr = ''
  /** Keys are ignored during a request: the digits would go into the wrong entry. */
  isWaiting = false
  private entries: Partial<Record<Step, string>> = {}
  private isReset = this.navParams.get('arg') === 'forget'

  override async ionViewDidLoad() {
    if (!this.isReset) await this.init()
  }

  inputPassword(digit: number) {
    if (this.isWaiting) return
    this.pwdStr += digit
    if (this.pwdStr.length === 6) void this.choseJump()
  }

  deletePassword() {
    if (!this.isWaiting) this.pwdStr = this.pwdStr.slice(0, -1)
  }

  async forget() {
    await this.giveWayTo('CheckPayMobilePage')
  }

  private async choseJump() {
    this.entries[this.step] = this.pwdStr
    if (this.step === 'repeat') return this.changepwd()
    this.step = this.step === 'old' ? 'new' : 'repeat'
    this.pwdStr = ''
  }

  private async changepwd() {
    const { old = '', new: first, repeat = '' } = this.entries
    this.isWaiting = true
    if (first !== repeat) return this.leave('两次密码不一致')
    const holder = await this.app.users.ownNumber()
    if (!holder) return this.leave('没有您的用户信息!')
    const isDone = await (this.isReset
      ? this.resetPayPass(holder, repeat)
      : this.updaePayPass(holder, old, repeat))
    if (isDone) await this.close()
    // A refusal may mean that a password is set already, by an earlier request whose answer was lost.
    else if (isDone === false && !this.isReset) await this.init()
    else this.startOver()
  }

  private async init() {
    this.isWaiting = true
    const account = await this.usableAccount(outOfOrder)
    if (account) this.isShowOldPass = !!account.hasPassword
    this.startOver()
  }

  private startOver() {
    this.step = this.isShowOldPass ? 'old' : 'new'
    this.pwdStr = ''
    this.entries = {}
    this.isWaiting = false
  }

  /** Undefined without an answer. */
  private async updaePayPass(holder: string, old: string, password: string): Promise<boolean | undefined> {
    const answer = await this.api.post(
      reading(
        'srv_pay_qrcode_account_mgmt_paypassword',
        [eq('manager_uid', holder), eq('old_pay_password', old), eq('new_pay_password', password)],
        { modle: 'pay' },
      ),
    )
    if (!answer) {
      this.api.presentToast('异常!')
      return undefined
    }
    const outcome = answer.data?.[0]
    this.api.presentToast(answer.state === 'FAILURE' ? answer.resultMessage : outcome?.message)
    return answer.state !== 'FAILURE' && String(outcome?.result) === '1'
  }

  private async resetPayPass(user_number: string, paypas: string): Promise<boolean> {
    const body = { data: [{ user_number, paypas }] }
    const answer = await askPasswordServer(this.api, `${this.api.url}/anonymous/qvtch/altpaypas`, body)
    const isDone = answer?.state === 'SUCCESS'
    this.api.presentToast(isDone ? '密码设置成功!' : answer?.resultMessage)
    return isDone
  }
}
