import { eq, type Query } from '../../backend/records'
import { NewDate } from '../../backend/times'
import { findAccount, type PayAccount } from '../../campus/wallet/account'
import { typedAmount } from '../../campus/wallet/amounts'
import { orderNumber } from '../../campus/wallet/orderNumber'
import { paymentPatience } from '../../campus/wallet/till'
import { outOfOrder, WalletScreen } from './WalletScreen'

/** Transfers money to whoever's receive code was scanned. */
export class PayPaymentPage extends WalletScreen {
  monery = ''
  remark = ''
  mch_Accont: PayAccount = {}
  this_Accont: PayAccount = {}
  /** A transfer without an answer may have been booked. Tried again, it keeps its order, which is paid once. */
  private unanswered?: { order_no: string; amount: string }

  override async ionViewDidLoad() {
    const isWanted = this.asking('accounts')
    const payee = await findAccount(this.api, 'signature', this.navParams.get('signature'))
    if (!isWanted()) return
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
    if (await this.api.alertTips({ title: '提示信息', message, yestext: '确定' })) await this.transfer(amount)
  }

  private async transfer(amount: string) {
    const isWanted = this.asking('transfer')
    const order_no =
      this.unanswered?.amount === amount ? this.unanswered.order_no : await this.createOrder(amount)
    if (order_no && isWanted()) await this.pay(order_no, amount)
  }

  /** The server says when it wants the password. */
  private async pay(order_no: string, amount: string, pass = ''): Promise<void> {
    const { api, app } = this
    const answer = await this.whileLoading(this.subAlipayData(order_no, amount, pass))
    if (!answer || !Object.keys(answer).length) {
      this.unanswered = { order_no, amount }
      return api.presentToast('支付提交异常,请稍候在试!再次支付前请先核对账单')
    }

    const code = answer.state === 'SUCCESS' ? String(answer.resultCode) : ''
    if (['10', '11'].includes(code)) {
      const typed = await app.stage.askSecret('提示信息', answer.resultMessage ?? '', '请输入密码')
      if (typed) return this.pay(order_no, amount, typed)
      if (typed === '') api.presentToast('请输入密码!')
      return
    }
    api.presentToast(answer.resultMessage || (code === '0' ? '支付成功' : '支付失败'))
    if (code === '0') await this.finish(order_no)
  }

  /** The number of a new order; nothing when the school took none. */
  private async createOrder(amount: string): Promise<string | undefined> {
    const { order_no } = await orderNumber(this.app, 'WG', 'pay01')
    const answer = await this.whileLoading(this.addDishesOrderData(order_no, amount))
    const isTaken = answer?.state === 'SUCCESS'
    this.api.presentToast(isTaken ? '订单提交成功,进行支付!' : answer?.resultMessage || '操作失败')
    return isTaken ? order_no : undefined
  }

  /** The money has moved. Whatever becomes of the order, nobody must be led to pay it again. */
  private async finish(order_no: string) {
    await this.whileLoading(this.updaeOrderStatus(order_no))
    await this.close()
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
          trade_details: `向${mch_Accont.account_name}转账${amount}元`,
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
    return this.api.post({
      serviceName: 'srv_rear_order_info_basic',
      interfaceName: 'update',
      queryMethod: 'commonUpdate',
      condition: [eq('order_no', order_no)],
      data: [{ order_status: '已付款' }],
    })
  }

  private whileLoading<T>(work: Promise<T>): Promise<T> {
    return this.app.stage.whileLoading(work, '正在加载...')
  }
}
