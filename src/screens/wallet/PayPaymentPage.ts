import { findAccount, type PayAccount } from '../../campus/wallet/account'
import { typedAmount } from '../../campus/wallet/amounts'
import { walletOf } from '../../campus/wallet/service'
import { Transfer } from './Transfer'
import { outOfOrder, WalletScreen } from './WalletScreen'

/** Transfers money to the user whose receive code was scanned. */
export class PayPaymentPage extends WalletScreen {
  monery = ''
  remark = ''
  mch_Accont: PayAccount = {}
  this_Accont: PayAccount = {}

  override async ionViewDidLoad() {
    const isWanted = this.asking('accounts')
    const payee = await findAccount(this.api, 'signature', this.navParams.get('signature'))
    if (!isWanted() || !this.api.payUrl) return // Api has said that the school has no payment server
    const payeeOutOfOrder = '对方账号异常,或者已经被冻结,请谨慎操作!'
    if (await this.closeOnTrouble(payee, payeeOutOfOrder, '没有对方的开户信息,请谨慎操作！')) return
    this.mch_Accont = payee

    const payer = await findAccount(this.api, 'uid', await this.app.users.ownNumber())
    if (!isWanted()) return
    if (await this.closeOnTrouble(payer, outOfOrder, '没有您的开户信息,请联系管理员！')) return
    this.this_Accont = payer
  }

  async subPayMent() {
    if (!this.monery) return this.api.presentToast('请输入金额!')
    const amount = typedAmount(this.monery)
    if (!amount) return this.api.presentToast('请输入正确金额!')

    const message = `您确认向商户转账${amount}元?`
    if (!(await this.api.alertTips({ title: '提示信息', message, yestext: '确定' }))) return
    const transfer = new Transfer(this.app, this.this_Accont, this.mch_Accont, amount, this.remark)
    const isWanted = this.asking('transfer')
    if (await walletOf(this.app).alone(() => transfer.make(isWanted))) await this.close()
  }
}
