import { firstRow } from '../../backend/Fact'
import { adding, type Query } from '../../backend/records'
import { WalletScreen, type Reasons } from './WalletScreen'

/** Binds a campus card to the user who has scanned its code. */
export class IcBindingPage extends WalletScreen<'IcBindingPage'> {
  protected override reasons: Reasons = ['您的支付账号异常,或者已经被冻结,暂时无法绑定卡片,请联系管理员!']
  /** The user's own record. It shows who the card will belong to. */
  student = this.shows((_: void, isWanted) => this.readStudent(isWanted), { as: firstRow })

  private async readStudent(isWanted: () => boolean) {
    if (!this.navParams.get('c')) return void (await this.leave('参数非法,请谨慎操作!'))
    const answer = await this.app.users.loadUserStuInfo(await this.app.stored.get('user_id'))
    if (!answer || answer.data?.[0]) return answer
    const reason = answer.state === 'FAILURE' ? answer.resultMessage : '没有您的学生信息,请联系管理员!'
    if (isWanted()) await this.leave(reason)
    return undefined
  }

  /** Binds the card. */
  async changepwd() {
    const account = await this.account.fresh()
    if (!account) return
    if (!account.hasPassword) {
      this.api.presentToast('您还未设置支付密码,请先设置支付密码再进行绑卡!')
      return this.api.nativeOpenPage('ModifyPayPassPage')
    }
    // The scanned code may be a fake, so the user compares the number with the one on the card.
    const message = `确认您的信息无误？\n卡号：${this.navParams.get('c')}`
    if (await this.api.alertTips({ message })) await this.subUpdate()
  }

  private async subUpdate() {
    const { users } = this.app
    const uid = users.user?.uid
    const card = { card_no: this.navParams.get('c'), user_number: await this.app.stored.get('user_number') }
    const query: Query = {
      ...adding('srv_user_card_bind_service', [card]),
      interfaceName: 'update',
      queryMethod: 'update',
      modle: 'third',
    }
    const { isStored, answer } = await this.write(query, {
      silenceTip: '请求服务器异常,请稍候在试!',
    })
    if (!answer) void users.loadUser() // the card may have been bound
    if (!isStored) return
    users.takeOver(uid, { card_no: card.card_no }) // for the hot-water meter screen, which sends it
    await this.leave('绑定成功')
  }
}
