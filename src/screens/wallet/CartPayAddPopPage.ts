import { twoDecimals } from '../../backend/money'
import { balanceOf } from '../../campus/wallet/account'
import type { Decision, PaymentQuestion } from '../../campus/wallet/payment'
import { unpaid } from '../../campus/wallet/till'
import { askForWechat } from '../../campus/wallet/wechat'
import { WalletScreen } from './WalletScreen'

/** The popover that confirms a payment: with the payment password or, for orders, through WeChat. */
export class CartPayAddPopPage extends WalletScreen<'CartPayAddPopPage'> {
  private payment = this.navParams.data as PaymentQuestion
  isHavWechat = ['o2o', '020'].includes(this.payment.orderInfo.app_id)
  /** The wallet is chosen, so the password entry shows. */
  isQianbao = !this.isHavWechat || this.payment.isAgain
  paypwd = ''
  /** A WeChat payment is under way. Until it ends, the order can't be paid from the wallet. */
  isPaying = false

  get amount(): string {
    return twoDecimals(this.payment.orderInfo.order_amount)
  }

  get balance(): string {
    return balanceOf(this.account.value ?? this.payment.myAccount)
  }

  override async ionViewDidLoad() {
    await this.account.refresh()
    // After a failed read the popover stays usable, WeChat included.
    if (this.isHavWechat && !this.isOver) await askForWechat(this.app)
  }

  clickPayType() {
    this.isQianbao = !this.isQianbao
  }

  async changepwd(typed: string) {
    if (this.paypwd.length === 6 || this.isPaying) return
    this.paypwd = typed.slice(0, 6)
    if (this.paypwd.length === 6) await this.close({ pass: this.paypwd } satisfies Decision)
  }

  async weixinPay() {
    if (this.isPaying || this.paypwd.length === 6) return
    this.isPaying = true
    const answer = await this.payment.payByWechat(() => !this.isOver)
    this.isPaying = false
    if (answer === unpaid) return
    if (answer) this.api.presentToast('微信支付成功!')
    await this.close({ isPaidByWechat: true } satisfies Decision)
  }
}
