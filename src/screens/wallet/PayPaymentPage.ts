import { changing, eq, textOf, type Query, type Response } from '../../backend/records'
import { NewDate } from '../../backend/times'
import { findAccount, isEmpty, type PayAccount } from '../../campus/wallet/account'
import { typedAmount } from '../../campus/wallet/amounts'
import { orderNumber } from '../../campus/wallet/orderNumber'
import { walletOf } from '../../campus/wallet/service'
import { paymentPatience } from '../../campus/wallet/till'
import { outOfOrder, WalletScreen } from './WalletScreen'

/** For how long a repeated transfer counts as a second try of an unclear one. */
const secondTryWithin = 10 * 60 * 1000
/** The pauses before each retry of the update that marks an order paid. */
const retryPauses = [2000, 5000, 15_000, 60_000]

interface Transfer {
  /** Payer, payee and amount: what makes another try the same transfer. */
  key: string
  order_no: string
  amount: string
}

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
    await walletOf(this.app).alone(() => this.transfer(amount))
  }

  /** An unclear transfer may have been booked. Tried again, it keeps its order, which the server pays once. */
  private async transfer(amount: string) {
    const isWanted = this.asking('transfer')
    const key = [await this.app.users.ownNumber(), this.mch_Accont.signature, Number(amount)].join()
    const unclear = walletOf(this.app).unclearTransfers.get(key)
    const isSecondTry = unclear && Date.now() - unclear.since < secondTryWithin
    const order_no = isSecondTry ? unclear.order_no : await this.createOrder(amount)
    if (order_no && isWanted()) await this.pay({ key, order_no, amount })
  }

  /** The password is asked for only when the server demands it. */
  private async pay(transfer: Transfer, pass = ''): Promise<void> {
    const { api, app } = this
    const { key, order_no, amount } = transfer
    const { unclearTransfers } = walletOf(app)
    const trade = this.subAlipayData(order_no, amount, pass)
    const answer = await app.stage.whileLoading(trade, '正在加载...', { isDismissable: false })
    if (!answer || isUnclear(answer)) {
      unclearTransfers.set(key, { order_no, since: Date.now() })
      return api.presentToast('支付提交异常,请稍候在试!再次支付前请先核对账单')
    }

    const code = answer.state === 'SUCCESS' ? String(answer.resultCode) : ''
    // A question for the password doesn't say what became of an earlier try, so that one stays unclear.
    if (['10', '11'].includes(code)) {
      const typed = await app.stage.askSecret('提示信息', answer.resultMessage ?? '', '请输入密码')
      if (typed) return this.pay(transfer, typed)
      if (typed === '') api.presentToast('请输入密码!')
      return
    }
    unclearTransfers.delete(key)
    api.presentToast(answer.resultMessage || (code === '0' ? '支付成功' : '支付失败'))
    if (code !== '0') return
    void this.markPaid(order_no)
    await this.close()
  }

  /** Creates the order and returns its number; undefined on failure. */
  private async createOrder(amount: string): Promise<string | undefined> {
    const { order_no } = await orderNumber(this.app, 'WG', 'pay01')
    const answer = await this.app.stage.whileLoading(this.addDishesOrderData(order_no, amount), '正在加载...')
    const isTaken = answer?.state === 'SUCCESS'
    this.api.presentToast(isTaken ? '订单提交成功,进行支付!' : answer?.resultMessage || '操作失败')
    return isTaken ? order_no : undefined
  }

  /** An order left at "待付款" would be offered for payment again, so the retries outlive the screen. */
  private async markPaid(order_no: string) {
    const { stored } = this.app
    const payer = await stored.get('user_number')
    let answer = await this.updaeOrderStatus(order_no)
    for (const pause of retryPauses) {
      if (answer?.state === 'SUCCESS') return
      await new Promise((goOn) => setTimeout(goOn, pause))
      if ((await stored.get('user_number')) !== payer) return
      answer = await this.updaeOrderStatus(order_no)
    }
  }

  private async addDishesOrderData(order_no: string, amount: string) {
    const user_number = await this.app.stored.get('user_number')
    return this.api.post({
      serviceName: 'srv_rear_order_info_basic',
      interfaceName: 'add',
      queryMethod: 'commonAdd',
      data: [
        {
          dish_no: '',
          merchant_no: this.mch_Accont.uid,
          order_no,
          total_amount: amount,
          discount_amount: '0',
          order_amount: amount,
          order_status: '待付款',
          pay_method: '扫码支付',
          tableware_method: '堂食',
          tableware_number: 0,
          estimate_withdrawal_time: NewDate(2),
          withdrawal_uid: user_number,
          order_uid: user_number,
          remark: '扫动态码01支付',
        },
      ],
    })
  }

  private async subAlipayData(order_no: string, amount: string, pass: string) {
    const { mch_Accont, this_Accont } = this
    const query: Query = {
      serviceName: 'srv_pay_qrcode_trade_record',
      interfaceName: 'add',
      queryMethod: 'commonAdd',
      data: [
        {
          trade_details: `向${textOf(mch_Accont.account_name)}转账${amount}元`,
          trade_amount: amount,
          pay_signature: this_Accont.signature,
          pay_password: pass,
          pay_account_device_key: await this.app.device.shell.deviceId(),
          get_signature: mch_Accont.signature,
          get_terminal_no: '001',
          payee_uid: mch_Accont.uid,
          get_account_device_key: '',
          get_account_get_key: '',
          order_no,
          remark: this.remark,
        },
      ],
    }
    return this.api.post(query, paymentPatience)
  }

  private updaeOrderStatus(order_no: string) {
    return this.api.post(
      changing('srv_rear_order_info_basic', [eq('order_no', order_no)], { order_status: '已付款' }),
    )
  }
}

/** Only the code 0 says that a transfer was booked; "SUCCESS" or no code says neither that nor the opposite. */
function isUnclear({ state, resultCode }: Response): boolean {
  if (isEmpty(state)) return true
  return state === 'SUCCESS' && (isEmpty(resultCode) || resultCode === 'SUCCESS')
}
