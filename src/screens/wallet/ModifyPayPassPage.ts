import { askPasswordServer, mayHold } from '../../backend/passwords'
import { eq, reading, textOf } from '../../backend/records'
import type { Value } from '../../backend/tables'
import { WalletScreen } from './WalletScreen'

type Step = 'old' | 'new' | 'repeat'

/** Sets, changes or resets the payment password: six digits, typed on the screen's own keys or a keyboard. */
export class ModifyPayPassPage extends WalletScreen<'ModifyPayPassPage'> {
  /** The user has forgotten the old password. An SMS code has replaced it, so the account need not be read. */
  isReset = this.navParams.get('arg') === 'forget'
  /** The digits of the current entry. */
  pwdStr = ''
  private entries: Partial<Record<Step, string>> = {}

  /** A password is set already, so the old one is asked for first. */
  get isShowOldPass(): boolean {
    return !this.isReset && !!this.account.value?.hasPassword
  }

  get step(): Step {
    const steps: Step[] = this.isShowOldPass ? ['old', 'new', 'repeat'] : ['new', 'repeat']
    return steps.find((step) => !this.entries[step]) ?? 'repeat'
  }

  override ionViewDidLoad() {
    if (!this.isReset) void this.account.refresh()
  }

  /** Keys are ignored during a request: the digits would go into the wrong entry. */
  inputPassword(digit: number) {
    if (this.isSending) return
    this.pwdStr += digit
    if (this.pwdStr.length === 6) void this.choseJump()
  }

  deletePassword() {
    if (!this.isSending) this.pwdStr = this.pwdStr.slice(0, -1)
  }

  async forget() {
    await this.giveWayTo('CheckPayMobilePage')
  }

  private async choseJump() {
    const { step } = this
    this.entries[step] = this.pwdStr
    if (step === 'repeat') await this.whileSending(this.changepwd())
    else this.pwdStr = ''
  }

  private async changepwd() {
    const { old = '', new: first, repeat = '' } = this.entries
    if (first !== repeat) return this.leave('两次密码不一致')
    const holder = await this.app.users.ownNumber()
    if (!holder) return this.leave('没有您的用户信息!')
    const isDone = await (this.isReset
      ? this.resetPayPass(holder, repeat)
      : this.updaePayPass(holder, old, repeat))
    if (isDone) return this.close()
    // The request may have set a password, although its response got lost.
    if (!this.isReset) await this.account.refresh()
    this.pwdStr = ''
    this.entries = {}
  }

  /** Resolves to undefined if there was no response. */
  private async updaePayPass(holder: Value, old: string, password: string): Promise<boolean | undefined> {
    const answer = await this.api.post(
      reading(
        'srv_pay_qrcode_account_mgmt_paypassword',
        [eq('manager_uid', holder), eq('old_pay_password', old), eq('new_pay_password', password)],
        { modle: 'pay' },
      ),
    )
    if (!answer) {
      this.api.presentToast(mayHold)
      return undefined
    }
    const outcome = answer.data?.[0]
    this.api.presentToast(answer.state === 'FAILURE' ? answer.resultMessage : textOf(outcome?.message))
    return answer.state !== 'FAILURE' && String(outcome?.result) === '1'
  }

  private async resetPayPass(user_number: Value, paypas: string): Promise<boolean> {
    const body = { data: [{ user_number, paypas }] }
    const address = `${this.api.url}/anonymous/qvtch/altpaypas`
    const answer = await askPasswordServer(this.api, address, body, mayHold)
    const isDone = answer?.state === 'SUCCESS'
    this.api.presentToast(isDone ? '密码设置成功!' : answer?.resultMessage)
    return isDone
  }
}
