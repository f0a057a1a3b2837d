// One payment, step by step: load the order and the account, ask for the password, send, report the outcome.
import { week } from '../../backend/attempts'
import type { Finding } from '../../backend/finding'
import { longPatience } from '../../backend/http'
import { yuanOf } from '../../backend/money'
import {
  eq,
  isAnswered,
  isEmpty,
  isUnset,
  readingOne,
  textOf,
  type Response,
  type Row,
} from '../../backend/records'
import { unlessGivenUp } from '../../backend/stage'
import { write, type Remember, type Once } from '../../backend/writes'
import { moveStock, type Movement } from '../orders/stock'
import { getPayAccountByUId, type PayAccount } from './account'
import { paymentRequest, signed } from './requests'
import {
  codeOf,
  noticeIfPaid,
  orderIdOf,
  orderName,
  outcomeOf,
  paid,
  paidByWechat,
  tookMoney,
  unpaid,
  type OrderInfo,
  type PayArg,
  type PaymentEnded,
  type Till,
} from './till'
import { getCacheKey } from './tradeKeys'
import { payOrderByWechat } from './orderByWechat'

/** The parameters of the payment popover. */
export interface PaymentQuestion {
  orderInfo: OrderInfo
  myAccount: PayAccount
  /** The trade key of this payment. It stays the same when the password is asked for again. */
  payMiyao: string
  /** The server rejected the first password. */
  isAgain: boolean
  /** Resolves to undefined if WeChat doesn't say whether it took the money, and to `unpaid` if it took none. */
  payByWechat(isWanted: () => boolean): Promise<Response | undefined>
}

type Wallet = Pick<PaymentQuestion, 'myAccount' | 'payMiyao'>

/** The result of the popover, unless it was dismissed. */
export type Decision = { pass: string } | { isPaidByWechat: true }

export async function order_Payment(app: Till, arg: PayArg, onEnd?: PaymentEnded): Promise<Row | undefined> {
  const orderInfo =
    arg.app_id === '020' ? await untilAsked(app, (isWanted) => loadOrderInfo(app, arg, isWanted)) : { ...arg }
  return orderInfo && pay(app, orderInfo, onEnd)
}

export function confirmPayCall(app: Till, orderInfo: OrderInfo): Promise<Row | undefined> {
  return pay(app, orderInfo)
}

async function pay(app: Till, orderInfo: OrderInfo, onEnd?: PaymentEnded): Promise<Row | undefined> {
  const payment = new Payment(app, orderInfo)
  const { isStored, answer } = await write(app, (remember) => payment.make(remember), {
    once: payment.once(),
    successBy: tookMoney,
    failureTip: '', // the user has already been told
    silenceTip: () =>
      payment.isWithWechat
        ? '没有收到答复，请先查看订单是否已经支付'
        : '提交支付信息异常,请稍候再试。再次支付前请先核对账单',
  })
  if (isStored && payment.isWithWechat)
    await app.notebook.put({ what: paidByWechat(orderIdOf(orderInfo)), until: Date.now() + week })
  else if (isStored && payment.movement) void moveStock(app, payment.movement)
  const result = isStored && !payment.isWithWechat ? answer! : payment.end
  if (!result) return undefined

  // Neither `onEnd` nor the detour is awaited: the payment has ended, and the next one may begin.
  const navigated = Promise.resolve(onEnd?.(result))
  void navigated.finally(() => payment.takeDetour())
  return result
}

/** Reads an order again, so that its current amount is shown and paid. */
async function loadOrderInfo(
  app: Till,
  arg: Extract<PayArg, { app_id: '020' }>,
  isWanted: () => boolean,
): Promise<OrderInfo | undefined> {
  const order = await readOrder(app, arg)
  if (!order?.id) {
    if (isWanted()) app.api.presentToast('订单数据异常!')
    return undefined
  }
  // Canteen orders keep their number in `order_no`, and never span several merchants.
  const meal = 'order_no' in arg && { order_code: order.order_no, is_parent: '否', isMeal: true }
  return { ...order, ...meal, app_id: arg.app_id }
}

/**
 * Reads an order; {} if there is none. Resolves to undefined without an answer, and after a refusal, which doesn't say
 * whether the order exists.
 */
export async function readOrder({ api }: Till, arg: Row): Promise<Row | undefined> {
  const [table, condition] =
    'order_no' in arg
      ? (['srv_rear_order_info_basic', eq('order_no', arg.order_no)] as const)
      : (['srv_rear_mall_order_basic', eq('id', arg.orderId)] as const)
  // The server ignores an empty condition, and would offer somebody else's order for payment.
  const order = isUnset(condition.value) ? undefined : await api.post(readingOne(table, [condition]))
  // An answer without a status comes from a gateway, and doesn't say that there is no order.
  const isOrder = isAnswered(order) && (!Object.keys(order).length || 'order_status' in order)
  return isOrder ? order : undefined
}

async function objectionTo(app: Till, orderInfo: OrderInfo): Promise<string | undefined> {
  const { order_status, order_amount } = orderInfo
  if (order_status !== '待付款') return `订单状态:${textOf(order_status)}`
  if ((yuanOf(order_amount) ?? -1) < 0) return '订单数据异常!'
  return noticeIfPaid(app, orderIdOf(orderInfo))
}

/**
 * Returns what an order's status says about an earlier payment without a response. After a payment through WeChat, an
 * unpaid order proves nothing, because WeChat notifies the school later.
 */
function stateOf({ order_status }: Row, isWithWechat: boolean): Finding {
  if (isEmpty(order_status) || order_status === '关闭') return 'absent'
  if (order_status === '待付款') return isWithWechat ? 'unclear' : 'absent'
  return { answer: paid }
}

/**
 * Returns the note by which the next scan of a merchant's code finds the order of an unclear payment. Such a payment
 * must not be noted with its stock movement: an order list would then settle it and remove the note, and the next scan
 * would create and pay a second order.
 */
function noteOf({ id, merchant_code, order_amount, pay_method }: OrderInfo): Row | undefined {
  return pay_method === '现场收费' ? { orderId: id, code: codeOf(merchant_code, order_amount) } : undefined
}

/** One try to pay. It reports every failure to the user itself. */
class Payment {
  /** What the caller gets if the wallet has not paid. Undefined if the order can't be paid, or is already paid. */
  end?: OrderInfo
  isWithWechat = false
  /** The screen that the user has to visit before they can pay, and why. */
  private detour?: { reason: string; screen: string; params?: Row }

  constructor(
    private app: Till,
    private orderInfo: OrderInfo,
  ) {
    this.end = orderInfo
  }

  /** The goods that leave the shop's stock once the wallet has paid. */
  get movement(): Movement | undefined {
    const { app_id, id: order_id, is_parent, isMeal } = this.orderInfo
    if (app_id !== '020' || isMeal) return undefined
    return { order_id, is_parent, order_details_code: '', io_mode: '下单' }
  }

  /** Returns how a repeated payment is recognised: an order is paid only once, but an equal top-up may be a new one. */
  once(): Once {
    const { app, orderInfo } = this
    const { app_id, id, meterNo, order_amount, order_no, isMeal } = orderInfo
    if (app_id !== '020') return { kind: [app_id, meterNo, order_amount].join(' ') }
    return {
      what: orderName(orderIdOf(orderInfo)),
      note: noteOf(orderInfo),
      find: async ({ note, isRepeat }) => {
        this.isWithWechat = !!note?.isWithWechat
        if (isRepeat) return stateOf(orderInfo, this.isWithWechat) // the order was read just now
        const order = await whilePaying(
          app,
          orderInfo,
          readOrder(app, isMeal ? { order_no } : { orderId: id }),
        )
        const state = order && stateOf(order, this.isWithWechat)
        if (typeof state !== 'object') return 'unclear' // the payment may still arrive
        app.api.presentToast(paid.resultMessage)
        return state
      },
    }
  }

  async make(remember: Remember): Promise<Response | undefined> {
    const { app, orderInfo } = this
    const objection = orderInfo.app_id === '020' && (await objectionTo(app, orderInfo))
    if (objection) {
      this.end = undefined
      return void app.api.presentToast(objection)
    }
    const wallet = await untilAsked(app, (isWanted) => this.prepare(isWanted))
    return wallet && this.ask(wallet, remember)
  }

  async takeDetour() {
    if (!this.detour) return
    const { reason, screen, params } = this.detour
    await this.app.api.nativeOpenPage(screen, params)
    this.app.api.presentToast(reason)
  }

  private async prepare(isWanted: () => boolean): Promise<Wallet | undefined> {
    const myAccount = await getPayAccountByUId(this.app, isWanted)
    if (myAccount && !Object.keys(myAccount).length) {
      this.app.api.presentToast('没有您的支付账户,请联系管理员!')
      return undefined
    }
    if (myAccount && !myAccount.hasPassword) {
      this.detour = { reason: '您还没有设置支付密码,请先设置支付密码!', screen: 'ModifyPayPassPage' }
      return undefined
    }
    const payMiyao = myAccount && (await getCacheKey(this.app, myAccount, isWanted))
    if (payMiyao) return { myAccount, payMiyao }
    this.end = { ...this.orderInfo, isUnprepared: true }
    return undefined
  }

  /** Asks how to pay, and again for the password after each wrong one. Returns the response to the last try. */
  private async ask(wallet: Wallet, remember: Remember): Promise<Response | undefined> {
    const { app, orderInfo } = this
    let last: Promise<Response | undefined> | undefined
    const payByWechat = (isWanted: () => boolean) => {
      const answer = payOrderByWechat(app, orderInfo, wallet.myAccount, isWanted, (note) => {
        last = answer // from now on, the user may have paid even if they close the popover
        this.isWithWechat = true
        this.end = orderInfo
        return remember(note && { isWithWechat: true, movement: undefined })
      })
      return answer
    }
    for (let isAgain = false; ; isAgain = true) {
      const question: PaymentQuestion = { ...wallet, orderInfo, isAgain, payByWechat }
      const cssClass = isAgain ? 'QoxPopover' : 'QoxPopoverPwd'
      const decision: Decision | undefined = await app.stage.popover(
        'CartPayAddPopPage',
        { ...question },
        { cssClass },
      )
      if (!decision || 'isPaidByWechat' in decision) return last
      last = this.subPayment(wallet, decision.pass, remember)
      const answer = await last
      if (!answer || outcomeOf(answer) !== 'password') return answer
      await remember(false)
    }
  }

  private async subPayment(
    { myAccount, payMiyao }: Wallet,
    pass: string,
    remember: Remember,
  ): Promise<Response | undefined> {
    const { app, orderInfo } = this
    const { api, device, events, stored, users } = app
    const signKey = await stored.get('pay_signkey')
    if (!signKey) {
      this.detour = { reason: '您还没有绑定手机,请先绑定手机!', screen: 'BindSignkeyPage' }
      return unpaid
    }
    events.publish('to_newcap_pay_loading')
    const user = orderInfo.app_id === 'newcapec_account' ? await users.getSysUserInfo() : {}
    if (!user) {
      api.presentToast('提交支付信息异常,请稍候再试')
      return unpaid
    }
    const proof = { pass, device: await device.shell.deviceId(), key: payMiyao }
    const request = signed(paymentRequest(orderInfo, myAccount, proof, user), signKey)
    // If the response is lost, the user may see that the order is paid, and never retry. So the stock movement is noted
    // with the payment, and the next order list sends it.
    this.isWithWechat = false
    this.end = { ...orderInfo, isUnanswered: true }
    await remember({ isWithWechat: false, movement: noteOf(orderInfo) ? undefined : this.movement })
    const answer = await whilePaying(app, orderInfo, api.post(request, longPatience))
    if (answer && outcomeOf(answer) !== 'unclear') this.end = orderInfo
    if (answer) this.tell(answer)
    return answer
  }

  private tell(answer: Response) {
    const message = textOf(answer.resultMessage)
    const outcome = outcomeOf(answer)
    if (outcome === 'refused' && message.includes('签名验证失败')) {
      const params = { arg: 'rebind' }
      this.detour = { reason: '签名验证失败,请重新绑定手机!', screen: 'BindSignkeyPage', params }
    } else if (outcome !== 'unclear')
      this.app.api.presentToast(message || { paid: '支付成功', refused: '支付失败', password: '' }[outcome])
  }
}

/**
 * Runs a step that comes before the password. It takes no money, so the back button cancels the payment, and nothing
 * more is shown about it.
 */
export function untilAsked<Result>({ stage }: Till, work: (isWanted: () => boolean) => Promise<Result>) {
  let isOver = false
  const asking = work(() => !isOver)
  return unlessGivenUp(stage, asking, '支付中...', '已取消支付').finally(() => (isOver = true))
}

/** The card top-up screen has its own progress panel. */
const whilePaying = <Result>({ stage }: Till, { app_id }: OrderInfo, work: Promise<Result>) =>
  app_id === 'newcapec_account' ? work : stage.whileLoading(work, '支付中...', { isDismissable: false })
