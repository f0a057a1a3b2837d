import { readPicture } from '../../backend/http'
import { askPasswordServer } from '../../backend/passwords'
import { Screen } from '../../ui/screen/Screen'

/** Resets the password to the initial one, given the user's identity card number and name. */
export class ResetPwdPage extends Screen<'ResetPwdPage'> {
  ssoUrl = this.navParams.get('ssoUrl') ?? ''
  /**
   * The captcha. The address differs each time, so that the server generates a new one. It is tied to a cookie, which
   * an <img> on a phone doesn't share with our requests.
   */
  codeshow = this.shows(
    () => readPicture(`${this.ssoUrl}/verificationCode?${Math.random()}`).catch(() => undefined),
    { as: (picture) => (this.atEnd(() => URL.revokeObjectURL(picture)), picture) },
  )
  id_card = ''
  real_name = ''
  ecode = ''

  async resetPageClick() {
    const { id_card, real_name, ecode, api } = this
    if (!id_card) return api.presentToast('身份证号码不能为空')
    if (!real_name) return api.presentToast('姓名不能为空')
    if (!ecode) return api.presentToast('验证码不能为空')

    const body = { id_card, real_name, verificationCode: ecode }
    const answer = await askPasswordServer(api, `${this.ssoUrl}/resetpwd`, body)
    api.presentToast(answer?.resultMessage)
    if (answer?.state !== 'SUCCESS') return
    await this.pause(1000) // time to read the toast
    await this.close()
  }
}
