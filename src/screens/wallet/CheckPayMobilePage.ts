import { itself } from '../../backend/Fact'
import { askPasswordServer, findPhone, sendCode } from '../../backend/passwords'
import { Screen } from '../../ui/screen/Screen'
import { SmsCode } from '../../ui/forms/SmsCode'

/** Checks an SMS code sent to the phone on record, before a forgotten payment password can be reset. */
export class CheckPayMobilePage extends Screen {
  code = new SmsCode(this.app, (mobile) => sendCode(this.api, mobile, { paypsw: '是' }))

  phone = this.shows(
    async () => {
      const found = await findPhone(this.api, await this.app.users.ownNumber())
      if ('mobile' in found) return found
      await this.leave(found.trouble) // awaited, so that the form doesn't appear while the screen closes
    },
    { as: itself, onAnswer: (found) => (this.code.mobile = found?.mobile ?? '') },
  )

  async subind() {
    const { mobile, vercode } = this.code
    if (!mobile) return this.api.presentToast('请输入手机号!')
    if (!vercode) return this.api.presentToast('请输入验证码!')

    const answer = await askPasswordServer(this.api, `${this.api.url}/anonymous/qvtch/verifyCode`, {
      data: [{ phone_no: mobile, verify_code: vercode }],
    })
    if (answer?.state !== 'SUCCESS') return this.api.presentToast(answer?.resultMessage)
    this.api.presentToast('验证成功!')
    await this.giveWayTo('ModifyPayPassPage', { arg: 'forget' })
  }
}
