import { adding, type Query } from '../../backend/records'
import type { Student } from '../../backend/users'
import { WalletScreen } from './WalletScreen'

/** Ties a campus card, whose code was scanned, to the user. */
export class IcBindingPage extends WalletScreen {
  /** Shown so that the user can see whose card this becomes. */
  student?: Student

  override async ionViewDidLoad() {
    if (this.navParams.get('c')) await this.showOnceRead(() => this.init())
    else await this.leave('参数非法,请谨慎操作!')
  }

  private async init(): Promise<boolean> {
    const isWanted = this.asking('student')
    const answer = await this.app.users.loadUserStuInfo(await this.app.stored.get('user_id'))
    if (!answer || !isWanted()) return false
    if (answer.state === 'FAILURE') await this.leave(answer.resultMessage)
    else if (answer.data?.[0]) this.student = answer.data[0]
    else await this.leave('没有您的学生信息,请联系管理员!')
    return !!this.student
  }

  async changepwd() {
    const account = await this.usableAccount('您的支付账号异常,或者已经被冻结,暂时无法绑定卡片,请联系管理员!')
    if (!account) return
    if (!account.hasPassword) {
      this.api.presentToast('您还未设置支付密码,请先设置支付密码再进行绑卡!')
      return this.api.nativeOpenPage('ModifyPayPassPage')
    }
    if (await this.api.alertTips({ message: '确认您的信息无误？' })) await this.subUpdate()
  }

  private async subUpdate() {
    const card = { card_no: this.navParams.get('c'), user_number: await this.app.stored.get('user_number') }
    const query: Query = {
      ...adding('srv_user_card_bind_service', [card]),
      interfaceName: 'update',
      queryMethod: 'update',
      modle: 'third',
    }
    const { isStored } = await this.write(query, {
      successBy: 'state',
      silenceTip: '请求服务器异常,请稍候在试!',
    })
    if (isStored) await this.leave('绑定成功')
  }
}
