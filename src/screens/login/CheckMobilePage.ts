import { itself } from '../../backend/Fact'
import { askPasswordServer, findPhone, mayHold, sendCode } from '../../backend/passwords'
import { Screen } from '../../ui/screen/Screen'
import { SmsCode } from '../../ui/forms/SmsCode'

/** Resets a forgotten password with an SMS code sent to the phone number on record. */
export class CheckMobilePage extends Screen<'CheckMobilePage'> {
  /** Without the blank that some keyboards add: the login removes it, too. */
  uname = (this.navParams.get('username') ?? '').trim()
  code = new SmsCode(this.app, (mobile) => sendCode(this.api, mobile))
  /** The phone number on record. Without it, no code can be sent. */
  phone = this.shows(
    async () => {
      const found = await findPhone(this.api, this.uname)
      if ('mobile' in found) return found
      // Awaited, so that the form doesn't appear while the screen closes.
      if (!found.isUnanswered) await this.leave(found.trouble)
    },
    { as: itself, onAnswer: (found) => (this.code.mobile = found?.mobile ?? '') },
  )
  newpwd = ''
  ensurepwd = ''

  override ionViewDidLoad() {
    if (!this.uname) void this.leave('参数错误!')
  }

  async subind() {
    const { mobile, vercode } = this.code
    if (!mobile) return this.api.presentToast('请输入手机号!')
    if (!vercode) return this.api.presentToast('请输入验证码!')
    const password = this.newpwd.trim() // as the login sends it
    if (!password) return this.api.presentToast('请输入新密码')
    if (this.newpwd !== this.ensurepwd) return this.api.presentToast('两次密码不一致')

    const body = {
      queryMethod: 'update',
      serviceName: 'srv_sys_alter_password',
      data: [{ user_number: this.uname, phone_no: mobile, verify_code: vercode, password }],
    }
    const answer = await askPasswordServer(this.api, `${this.api.url}/anonymous/qvtch/altpas`, body, mayHold)
    if (answer?.state === 'SUCCESS') await this.leave('密码修改成功,请重新登陆!')
    else this.api.presentToast(answer?.resultMessage)
  }
}
