import { eq } from '../../backend/records'
import { Screen } from '../../ui/Screen'
import { SmsCode } from '../../ui/SmsCode'
import { askPasswordServer } from './passwordServers'

/** Who forgot the password sets a new one with a code sent to the phone number on record. */
export class CheckMobilePage extends Screen {
  uname: string = this.navParams.get('username') ?? ''
  mobile = ''
  code = new SmsCode(this.api, () => this.sendCode())
  newpwd = ''
  ensurepwd = ''

  override async ionViewDidLoad() {
    if (!this.uname) return this.leave('参数错误!')
    const isWanted = this.asking('mobile')
    const query = {
      colNames: ['*'],
      serviceName: 'user_forget_password_select',
      queryMethod: 'select',
      condition: [eq('user_number', this.uname)],
    }
    const address = `${this.api.url}/qvsys/anonymous/select`
    const answer = await this.api.post_url(address, query).catch(() => undefined)
    if (!isWanted()) return
    if (!answer?.data) return this.leave(answer?.resultMessage || '获取用户信息异常,请稍候在试!')
    const [account] = answer.data
    if (!account) return this.leave('没有查询到用户信息，请确认用户名是否正确!')
    this.mobile = account.mobile ?? ''
  }

  private async sendCode() {
    if (this.mobile) {
      return this.ask('/anonymous/qvtch/authCode', {
        queryMethod: 'add',
        interfaceName: 'add',
        serviceName: 'srv_sys_send_message',
        data: [{ phone_no: this.mobile }],
      })
    }
    this.say('请输入手机号!')
    return undefined
  }

  async subind() {
    if (!this.mobile) return this.say('请输入手机号!')
    if (!this.code.vercode) return this.say('请输入验证码!')
    if (!this.newpwd) return this.say('请输入新密码')
    if (this.newpwd !== this.ensurepwd) return this.say('两次密码不一致')

    const answer = await this.ask('/anonymous/qvtch/altpas', {
      queryMethod: 'update',
      serviceName: 'srv_sys_alter_password',
      data: [
        {
          user_number: this.uname,
          phone_no: this.mobile,
          verify_code: this.code.vercode,
          password: this.newpwd,
        },
      ],
    })
    if (answer?.state === 'SUCCESS') await this.leave('密码修改成功,请重新登陆!')
    else if (answer) this.say(answer.state ? answer.resultMessage : '请求服务器异常,请稍候在试!')
  }

  private ask(path: string, body: object) {
    return askPasswordServer(this.api, this.api.url + path, body)
  }

  private say(text?: string) {
    this.api.presentToast(text, 'bottom')
  }

  private leave(reason: string) {
    this.say(reason)
    return this.close()
  }
}
