import { markOf } from '../../backend/attempts'
import { charge_year } from '../../backend/deployment'
import { complaintAbout, firstRow } from '../../backend/Fact'
import { longPatience } from '../../backend/http'
import { fenOf } from '../../backend/money'
import { isAnswered, reading, type Response, type Row } from '../../backend/records'
import { noAnswerToRead, write, type Remember, type Send } from '../../backend/writes'
import { orderNumber } from '../../campus/wallet/orderNumber'
import { walletOf } from '../../campus/wallet/service'
import { paid, unpaid } from '../../campus/wallet/till'
import {
  askForWechat,
  getWxConfigPara,
  orderQuery,
  payByWechat,
  untilWechatOpens,
  wxPayAccount,
  type WechatOrder,
  type WxPayAccount,
} from '../../campus/wallet/wechat'
import { conditionsOf } from '../../campus/welcome/welcome'
import { Screen } from '../../ui/screen/Screen'

/** In yuan: the amount that most bank cards can pay at once. */
const batch = 10000

const notOrdered = '缴费下单失败!'

/**
 * The name of this payment in the notebook, the log of pending writes. It contains the year, so that last year's
 * payment does not count as this one.
 */
const tuition = `tuition ${charge_year}`

/** The notebook entry for an order that got no response yet. A retry uses the same order number. */
const orderSent = `order of ${tuition}`

/** Pays tuition through WeChat, at once or in batches. */
export class WxDetail extends Screen<'WxDetail'> {
  charge_amount_all = this.navParams.get('charge_amount_all')
  private account?: WxPayAccount = undefined

  override ionViewDidLoad() {
    this.subscribe('to_update_charge_amount_detail', () => void this.close()) // another payment screen has paid
    void askForWechat(this.app)
  }

  openCus() {
    return this.api.nativeOpenPage('WxXianEPage', {})
  }

  jumpAdvice() {
    return this.api.nativeOpenPage('adviceApplyQueryAdd', { adviceType: 'welcome' })
  }

  confirm() {
    return this.app.stage.alert({
      title: '微信绑定银行卡',
      message:
        'ios与Android系统:请登录微信,进入微信钱包→ 右上角 银行卡→ 添加银行卡→ 输入支付密码→ 填写银行卡号、银行预留手机号码等信息→ 输入验证码即可',
      buttons: [],
    })
  }

  async subWxPay() {
    if (this.isSending || !(await this.whileSending(this.pay()))) return
    const leaving = this.leave('缴费成功!')
    this.app.events.publish('to_update_charge_amount_detail')
    await leaving
  }

  private async pay(): Promise<boolean> {
    if (!(await this.settleAmount())) return false
    return !!(await walletOf(this.app).alone(() => this.trueWxPay()))
  }

  /** Asks whether to pay a large amount in batches. Returns false if the user dismisses the question. */
  private async settleAmount(): Promise<boolean> {
    if (!(Number(this.charge_amount_all) > batch)) return true
    const tapped = await this.app.stage.alert({
      title: '温馨提示',
      message: '您当前支付金额较大,请确认是否需要分批支付。',
      buttons: ['一次性支付', '分批支付'],
    })
    if (tapped === 1) this.charge_amount_all = batch
    return tapped !== undefined
  }

  /** Returns true if the school has confirmed the payment. */
  private async trueWxPay(): Promise<boolean> {
    // A duplicate payment is recognised by the total that the school had booked when this screen was opened. If that
    // total is still the same, the last payment is not booked yet. The amount of the payment doesn't show a duplicate:
    // the next instalment may be as large as the last one, and the student may have ticked other items.
    const { actual_money } = this.navParams.data
    const entered = fenOf(actual_money)
    let said: string | undefined
    const left = new Promise<void>((end) => this.atEnd(end))
    const pay: Send = (remember) => untilWechatOpens(left, remember, (remember) => this.order(remember))
    const { isStored } = await write(this.app, pay, {
      once: {
        what: tuition,
        entered,
        find: async ({ note, mark }) => {
          said = await orderQuery(this.app, note!.order_no)
          if (said === 'SUCCESS') {
            await this.app.notebook.strike(orderSent) // left over if the app was closed while WeChat was open
            return mark === markOf(entered) ? { answer: paid } : 'absent'
          }
          return said ? 'unclear' : undefined // WeChat may notify the school after the user has returned
        },
      },
      failureTip: '',
      silenceTip: () => `${said ?? '没有收到答复'}，请先查看是否已经缴费`,
    })
    return isStored
  }

  /**
   * Places the order and opens WeChat. Returns `unpaid` if no money was taken, otherwise undefined: only the school
   * can confirm the payment.
   */
  private async order(remember: Remember): Promise<Response | undefined> {
    const fen = fenOf(this.charge_amount_all)
    if (fen <= 0) {
      this.api.presentToast('缴费金额异常!')
      return unpaid
    }
    if (!(await this.isStillOwed())) return unpaid
    const account = await this.configAccont()
    if (!account) return unpaid

    const { notebook } = this.app
    const optionids = this.navParams.get('optionids') || 'null' // the servers expect this text if there are none
    const numbered = await orderNumber(this.app, 'WW', 'tuition')
    const lost = (await notebook.find(orderSent))?.note
    if (lost?.fen === fen && lost.optionids === optionids) numbered.order_no = lost.order_no
    await notebook.put({ what: orderSent, note: { order_no: numbered.order_no, fen, optionids } })

    let isLost = false
    const order: WechatOrder = {
      ...numbered,
      type: 'tuition',
      fen,
      optionids,
      onLost: () => (isLost = true),
      notice: 'srv_Wechat_Actual_charge_service',
      // `return_msg` reads "OK" whenever WeChat has understood the request, even if it refuses the order.
      refused: ({ return_code, return_msg }: Row) => (return_code !== 'SUCCESS' && return_msg) || notOrdered,
      failed: '缴费失败!',
    }
    const answer = await payByWechat(this.app, account, order, () => !this.isOver, remember)
    if (!isLost) await notebook.strike(orderSent)
    return answer === unpaid ? unpaid : undefined
  }

  /** Checks that the amounts are the same as when the screen was opened. A parent may have paid on another phone. */
  private async isStillOwed(): Promise<boolean> {
    const uid = (await this.app.users.getSysUserInfo())?.uid
    if (this.isOver) return false // the user left during this read, or during the search for the last payment
    const query = reading('srv_fin_student_pay_statics', conditionsOf({ uid, charge_year }))
    // The long timeout lets the student pay even if the server is slow.
    const answer = uid ? await this.api.post(query, longPatience) : undefined
    if (this.isOver) return false
    if (!isAnswered(answer)) {
      this.api.presentToast(complaintAbout(answer))
      return false
    }
    const now = firstRow(answer) ?? {}
    const isSame = (['to_pay_amount', 'actual_money'] as const).every((column) => {
      const before = this.navParams.get(column)
      return before === undefined || fenOf(before) === fenOf(now[column])
    })
    if (!isSame) await this.leave('金额有变化，请确认后再支付')
    return isSame
  }

  /** Returns the school's WeChat account for tuition, from this read or an earlier one. If there is none, says why. */
  private async configAccont(): Promise<WxPayAccount | undefined> {
    const row = await getWxConfigPara(this.app, '学费')
    if (this.isOver) return undefined
    if (row?.pay_arg) this.account = wxPayAccount(row.pay_arg)
    if (this.account?.appId && this.account.payKey) return this.account
    if (!row) this.api.presentToast(noAnswerToRead)
    else if (row.pay_arg) this.api.presentToast(notOrdered)
    return undefined
  }
}
