import type { Remember } from '../../backend/attempts'
import { fenOf, twoDecimals } from '../../backend/money'
import type { Response } from '../../backend/records'
import { balanceOf } from '../../campus/wallet/account'
import { nameOf, noteOf, type Decision, type Payment } from '../../campus/wallet/payment'
import { orderIdOf, unpaid } from '../../campus/wallet/till'
import { getCacheKey } from '../../campus/wallet/tradeKeys'
import { askForWechat, getWxConfigPara, payByWechat, wxPayAccount } from '../../campus/wallet/wechat'
import { WalletScreen } from './WalletScreen'

/** The popover that confirms a payment: with the payment password or, for orders, through WeChat. */
export class CartPayAddPopPage extends WalletScreen {
  private payment = this.navParams.data as Payment
  isHavWechat = ['o2o', '020'].includes(this.payment.orderInfo.app_id)
  /** The wallet is chosen, so the password entry shows. */
  isQianbao = !this.isHavWechat || !!this.payment.isAgain
  paypwd = ''
  /** An order on its way to WeChat must not be paid from the wallet as well. */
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
    const { orderInfo } = this.payment
    const answer = await this.app.attempts.send(
      nameOf(orderInfo),
      (remember) => this.trueWxPay(() => remember({ isWithWechat: true })),
      { note: noteOf(orderInfo), isLasting: true, silence: '没有收到答复，请先查看订单是否已经支付' },
    )
    this.isPaying = false
    if (answer === unpaid) return
    if (answer) this.api.presentToast('微信支付成功!')
    await this.close({ isPaidByWechat: true } satisfies Decision)
  }

  private async trueWxPay(remember: Remember): Promise<Response | undefined> {
    const { app, api, payment } = this
    const { myAccount, orderInfo } = payment
    const fen = fenOf(this.amount)
    if (!fen) {
      api.presentToast('缴费金额异常!')
      return unpaid
    }
    const config = await getWxConfigPara(app, 'o2o')
    if (!config) api.presentToast('缴费下单失败!')
    if (!config?.pay_arg || this.isOver) return unpaid

    const more = async () => ({
      app_id: '020',
      type: 'o2o',
      pay_signature: myAccount.signature,
      pay_account_device_key: await app.device.shell.deviceId(),
      pay_account_pay_key: (await getCacheKey(app, myAccount)) ?? '',
      order_id: orderIdOf(orderInfo),
      is_parent: '否',
    })
    const order = {
      type: 'o2o' as const,
      order_no: orderInfo.order_code,
      fen,
      body: `o2o微信支付(unum:${await app.stored.get('user_number')})`,
      notice: 'srv_wechat_o2o_Trade_service',
      more,
      refused: ({ return_msg }: { return_msg?: string }) => return_msg || '缴费下单失败!',
      failed: '缴费失败!',
    }
    return payByWechat(app, wxPayAccount(config.pay_arg), order, () => !this.isOver, remember)
  }
}
