import type { Finding, Lost } from '../../backend/finding'
import { longPatience } from '../../backend/http'
import { adding, changing, eq, isSameText, reading, textOf, type Response } from '../../backend/records'
import type { RowOf } from '../../backend/tables'
import type { Services } from '../../backend/services'
import { NewDate } from '../../backend/times'
import { write, type Remember } from '../../backend/writes'
import type { PayAccount } from '../../campus/wallet/account'
import { orderNumber } from '../../campus/wallet/orderNumber'
import { readOrder } from '../../campus/wallet/payment'
import { outcomeOf, paid, tookMoney, unpaid } from '../../campus/wallet/till'

const orders = 'srv_rear_order_info_basic'
const isBookedBy = (answer: Response) => tookMoney(answer, ['0'])
/** The pauses before each retry of the update that marks an order paid or closed. */
const retryPauses = [2000, 5000, 15_000, 60_000]

/**
 * Transfers money: creates an order, and then sends the payment for it. The server pays each order only once. So if
 * the outcome is unclear, a retry pays the same order, even after a restart.
 */
export class Transfer {
  private order_no = ''

  constructor(
    private app: Services,
    private payer: PayAccount,
    private payee: PayAccount,
    private amount: string,
    private remark: string,
  ) {}

  /** Returns true if the payee has received the money. Otherwise the user has been told why not. */
  async make(isWanted: () => boolean): Promise<boolean> {
    const { payee, amount, remark } = this
    const { isStored } = await write(this.app, (remember) => this.send(remember, isWanted), {
      once: {
        kind: `transfer to ${payee.signature} of ${Number(amount)}`,
        entered: remark,
        find: (earlier) => this.find(earlier),
      },
      successBy: isBookedBy,
      failureTip: '', // the user has already been told
      silenceTip: '支付提交异常,请稍候在试!再次支付前请先核对账单',
    })
    return isStored
  }

  private async send(remember: Remember, isWanted: () => boolean): Promise<Response | undefined> {
    const hasOrder = !!this.order_no // from an earlier try
    const order = hasOrder ? paid : await this.createOrder(remember)
    if (order?.state !== 'SUCCESS') return order
    const answer = isWanted() ? await this.pay(remember) : unpaid
    const isPaid = answer && isBookedBy(answer)
    if (isPaid === undefined) return undefined

    // The server refuses a second request for a booked order: a retry, or one that the browser has repeated by itself.
    const mayBeBooked = hasOrder || answer !== unpaid
    const isBooked = isPaid || (mayBeBooked && (await this.isBooked()))
    if (isBooked !== undefined) void this.mark(isBooked ? '已付款' : '关闭')
    return isBooked ? paid : isBooked === false ? unpaid : undefined
  }

  /** The password is asked for only when the server demands it. */
  private async pay(remember: Remember, pass = ''): Promise<Response | undefined> {
    const { api, stage } = this.app
    const query = adding('srv_pay_qrcode_trade_record', [await this.trade(pass)])
    await remember({ order_no: this.order_no })
    const sending = api.post(query, longPatience)
    const answer = await stage.whileLoading(sending, '正在加载...', { isDismissable: false })
    const outcome = answer && outcomeOf(answer, ['0'])
    if (outcome === 'paid') api.presentToast(answer!.resultMessage || '支付成功')
    if (outcome === 'refused') api.presentToast(answer!.resultMessage || '支付失败')
    if (outcome !== 'password') return answer
    const typed = await stage.askSecret('提示信息', answer!.resultMessage ?? '', '请输入密码')
    if (typed) return this.pay(remember, typed)
    if (typed === '') api.presentToast('请输入密码!')
    return unpaid
  }

  private async createOrder(remember: Remember): Promise<Response | undefined> {
    const { api, stage } = this.app
    const { order_no } = await orderNumber(this.app, 'WG', 'pay01')
    const query = adding(orders, [await this.order(order_no)])
    await remember({ order_no })
    const response = await stage.whileLoading(api.post(query, longPatience), '正在加载...')
    const answer = response?.state ? response : undefined // without a state, it comes from a gateway
    const isTaken = answer ? answer.state === 'SUCCESS' : !!(await this.readOrder(order_no))?.order_no
    if (answer || isTaken) {
      api.presentToast(isTaken ? '订单提交成功,进行支付!' : answer?.resultMessage || '操作失败')
    }
    if (isTaken) this.order_no = order_no
    return isTaken ? paid : answer && unpaid
  }

  /** Finds out whether an earlier try was paid. If its order is still unpaid, the next try uses the same order. */
  private async find({ note, isRepeat }: Lost): Promise<Finding> {
    const order = await this.readOrder(note?.order_no)
    if (!order) return undefined
    const order_status = textOf(order.order_status)
    if (['', '关闭'].includes(order_status)) return 'absent'
    if (order_status === '待付款') {
      this.order_no = note!.order_no
      if (!(await this.isBooked())) return isRepeat ? 'absent' : 'unclear'
      void this.mark('已付款')
      this.order_no = ''
    }
    if (!isRepeat) this.app.api.presentToast(paid.resultMessage)
    return { answer: paid }
  }

  private readOrder(order_no: unknown) {
    return this.app.stage.whileLoading(readOrder(this.app, { order_no }), '正在加载...')
  }

  /** Returns whether the payer's bills contain the payment; undefined if the bills don't tell. */
  private async isBooked(): Promise<boolean | undefined> {
    const { app, order_no } = this
    const where = [
      eq('user_number', await app.users.ownNumber()),
      eq('trade_result', '成功'),
      eq('order_no', order_no),
    ]
    const read = reading('srv_pay_qrcode_trade_record_app', where, { modle: 'pay' })
    const answer = await app.stage.whileLoading(app.api.post(read), '正在加载...')
    if (!answer?.data || answer.state !== 'SUCCESS') return undefined // a gateway's answer has no state
    if (!answer.data.length) return false
    return answer.data.some((bill) => isSameText(bill.order_no, order_no)) || undefined
  }

  /**
   * Marks the order as paid or closed. Retries even after the screen was closed: the app would offer an order that
   * stays at "待付款" for payment.
   */
  private async mark(order_status: '已付款' | '关闭') {
    const { order_no } = this // `this.order_no` may change before the next retry
    const { api, stored } = this.app
    const payer = await stored.get('user_number')
    for (const pause of [...retryPauses, 0]) {
      const answer = await api.post(changing(orders, [eq('order_no', order_no)], { order_status }))
      if (answer?.state === 'SUCCESS') return
      await new Promise((goOn) => setTimeout(goOn, pause))
      if ((await stored.get('user_number')) !== payer) return
    }
  }

  private async order(order_no: string): Promise<RowOf<typeof orders>> {
    const user_number = await this.app.stored.get('user_number')
    return {
      dish_no: '',
      merchant_no: this.payee.uid,
      order_no,
      total_amount: this.amount,
      discount_amount: '0',
      order_amount: this.amount,
      order_status: '待付款',
      pay_method: '扫码支付',
      tableware_method: '堂食',
      tableware_number: 0,
      estimate_withdrawal_time: NewDate(2),
      withdrawal_uid: user_number,
      order_uid: user_number,
      remark: '扫动态码01支付',
    }
  }

  private async trade(pay_password: string): Promise<RowOf<'srv_pay_qrcode_trade_record'>> {
    const { payer, payee, amount } = this
    return {
      trade_details: `向${textOf(payee.account_name)}转账${amount}元`,
      trade_amount: amount,
      pay_signature: payer.signature,
      pay_password,
      pay_account_device_key: await this.app.device.shell.deviceId(),
      get_signature: payee.signature,
      get_terminal_no: '001',
      payee_uid: payee.uid,
      get_account_device_key: '',
      get_account_get_key: '',
      order_no: this.order_no,
      remark: this.remark,
    }
  }
}
