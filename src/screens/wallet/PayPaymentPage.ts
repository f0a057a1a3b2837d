import { itself } from '../../backend/Fact'
import { findAccount } from '../../campus/wallet/account'
import { typedAmount } from '../../campus/wallet/amounts'
import { walletOf } from '../../campus/wallet/service'
import { Transfer } from './Transfer'
import { outOfOrder, WalletScreen } from './WalletScreen'

/** Transfers money to the user whose receive code was scanned. */
export class PayPaymentPage extends WalletScreen<'PayPaymentPage'> {
  monery = ''
  remark = ''
  payee = this.shows(
    (_: void, isWanted) => {
      const reading = findAccount(this.api, 'signature', this.navParams.get('signature'))
      const payeeOutOfOrder = '对方账号异常,或者已经被冻结,请谨慎操作!'
      return this.usable(reading, isWanted, payeeOutOfOrder, '没有对方的开户信息,请谨慎操作！')
    },
    { as: itself },
  )
  payer = this.shows(
    async (_, isWanted) => {
      const reading = findAccount(this.api, 'uid', await this.app.users.ownNumber())
      return this.usable(reading, isWanted, outOfOrder, '没有您的开户信息,请联系管理员！')
    },
    { as: itself, after: this.payee },
  )

  async subPayMent() {
    const [payer, payee] = [this.payer.value, this.payee.value]
    if (!payer || !payee) return
    if (!this.monery) return this.api.presentToast('请输入金额!')
    const amount = typedAmount(this.monery)
    if (!amount) return this.api.presentToast('请输入正确金额!')

    const message = `您确认向商户转账${amount}元?`
    if (!(await this.api.alertTips({ title: '提示信息', message, yestext: '确定' }))) return
    const transfer = new Transfer(this.app, payer, payee, amount, this.remark)
    if (await walletOf(this.app).alone(() => transfer.make(() => !this.isOver))) await this.close()
  }
}
