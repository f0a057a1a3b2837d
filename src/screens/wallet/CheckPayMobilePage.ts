import { eq, type Response } from '../../backend/records'
import { SmsCode } from '../../ui/SmsCode'
import { WalletScreen } from './WalletScreen'

const unreachable = '请求服务器异常,请稍候在试!'

/** Who forgot the payment password proves with a code sent to the phone on record that he may set a new one. */
export class CheckPayMobilePage extends WalletScreen {
  mobile = ''
  code = new SmsCode(this.api, () => this.sendCode())

  override async ionViewDidLoad() {
    const answer = await this.ask('/qvsys/anonymous/select', {
      colNames: ['*'],
      serviceName: 'user_forget_password_select',
      queryMethod: 'select',
      condition: [eq('user_number', await this.app.stored.get('user_number'))],
    })
    const account = answer?.data?.[0]
    if (account) this.mobile = account.mobile ?? ''
    else if (answer?.data) await this.leave('没有查询到用户信息，请确认用户名是否正确!')
    else await this.leave(answer?.resultMessage || '获取用户信息异常,请稍候在试!', 'bottom')
  }

  async subind() {
    if (!this.mobile) return this.say('请输入手机号!')
    if (!this.code.vercode) return this.say('请输入验证码!')

    const answer = await this.ask('/anonymous/qvtch/verifyCode', {
      data: [{ phone_no: this.mobile, verify_code: this.code.vercode }],
    })
    if (answer?.state !== 'SUCCESS') return this.say(answer?.state ? answer.resultMessage : unreachable)
    this.say('验证成功!')
    await this.giveWayTo('ModifyPayPassPage', { arg: 'forget' })
  }

  private async sendCode() {
    if (this.mobile) {
      return this.ask('/anonymous/qvtch/authCode', {
        queryMethod: 'add',
        interfaceName: 'add',
        serviceName: 'srv_sys_send_message',
        data: [{ paypsw: '是', phone_no: this.mobile }],
      })
    }
    this.say('请输入手机号!')
    return undefined
  }

  private ask(path: string, body: object): Promise<Response | undefined> {
    return this.api.post_url(this.api.url + path, body).catch(() => undefined)
  }

  private say(text?: string) {
    this.api.presentToast(text, 'bottom')
  }
}
