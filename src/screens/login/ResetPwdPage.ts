import { readPicture } from '../../backend/http'
import { askPasswordServer } from '../../backend/passwords'
import { Screen } from '../../ui/Screen'

/** Who can't sign in proves who he is with identity card and name, and gets the first password back. */
export class ResetPwdPage extends Screen {
  ssoUrl: string = this.navParams.get('ssoUrl') ?? ''
  codeshow = ''
  id_card = ''
  real_name = ''
  ecode = ''

  override ionViewDidLoad() {
    void this.changecode()
  }

  /** A new address each time, so that the server draws a new code. */
  async changecode() {
    const isWanted = this.asking('picture')
    // The server knows its code again by a cookie, which an <img> on a phone doesn't share with our requests.
    const picture = await readPicture(`${this.ssoUrl}/verificationCode?${Math.random()}`).catch(() => '')
    this.atEnd(() => URL.revokeObjectURL(picture))
    if (isWanted()) this.codeshow = picture
  }

  async resetPageClick() {
    const { id_card, real_name, ecode, api } = this
    if (!id_card) return api.presentToast('身份证号码不能为空')
    if (!real_name) return api.presentToast('姓名不能为空')
    if (!ecode) return api.presentToast('验证码不能为空')

    const body = { id_card, real_name, verificationCode: ecode }
    const answer = await askPasswordServer(api, `${this.ssoUrl}/resetpwd`, body)
    api.presentToast(answer?.resultMessage)
    if (answer?.state !== 'SUCCESS') return
    await this.pause(1000) // time to read the answer
    await this.close()
  }
}
