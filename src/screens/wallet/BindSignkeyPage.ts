import { itself } from '../../backend/Fact'
import { adding, textOf, type Query, type Response, type Row } from '../../backend/records'
import { Screen } from '../../ui/screen/Screen'
import { SmsCode } from '../../ui/forms/SmsCode'

/** Binds this phone to the user's wallet: from then on its payments are signed with a key of its own. */
export class BindSignkeyPage extends Screen<'BindSignkeyPage'> {
  code: SmsCode = new SmsCode(this.app, async (typed) => {
    if (!typed) await this.account.known() // the number on record may still be loading
    return this.add(adding('srv_sys_send_message', [{ phone_no: this.code.mobile }]))
  })

  /** The user's account. The form starts with its phone number. */
  account = this.shows(() => this.app.users.loadUser(), {
    as: itself,
    onAnswer: (user) => {
      if (user && !Object.keys(user).length) this.api.presentToast('没有您的用户信息!')
      // Doesn't overwrite a number that was typed meanwhile.
      else this.code.mobile ||= textOf(user?.mobile)
    },
  })

  override async ionViewDidLoad() {
    const { stored } = this.app
    if (this.navParams.get('arg') !== 'rebind' && (await stored.get('pay_signkey'))) {
      this.api.presentToast('您已经绑定手机,可以放心进行交易!')
    }
  }

  async subind() {
    if (!this.code.mobile) return this.api.presentToast('没有您的手机号,暂时无法绑定!')
    if (!this.code.vercode) return this.api.presentToast('请输入验证码!')
    if (await this.api.alertTips({ message: '确定绑定当前设备吗？' })) await this.postbind()
  }

  private async postbind() {
    const answer = await this.add(
      adding('srv_sys_bind_terminal', [
        {
          phone_no: this.code.mobile,
          device_key: await this.app.device.shell.deviceId(),
          verify_code: this.code.vercode,
        },
      ]),
    )
    if (!answer) return
    if (answer.state !== 'SUCCESS') return this.api.presentToast(answer.resultMessage)

    const { secrete_key } = (answer.data ?? {}) as Row
    if (!secrete_key) return this.api.presentToast('绑定失败,请稍候再试!') // the earlier key stays in use
    await this.app.stored.set('pay_signkey', secrete_key)
    await this.leave('绑定成功')
  }

  /** Without a response, shows a toast and resolves to undefined. */
  private async add(query: Query): Promise<Response | undefined> {
    const answer = await this.api.post({ ...query, queryMethod: 'add' })
    if (answer?.state) return answer
    return void this.api.presentToast('请求服务器异常,请稍候在试!')
  }
}
