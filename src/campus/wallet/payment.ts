// One payment, step by step: load the order and the account, ask for the password, send, report the outcome.
import type { Finding } from '../../backend/finding'
import { longPatience } from '../../backend/http'
import { yuanOf } from '../../backend/money'
import {
  eq,
  isAnswered,
  isUnset,
  readingOne,
  textOf,
  type Query,
  type Response,
  type Row,
} from '../../backend/records'
import { moveStock, type Movement } from '../orders/stock'
import { getPayAccountByUId, type PayAccount } from './account'
import { paymentRequest, signed } from './requests'
import {
  codeOf,
  isPaid,
  orderIdOf,
  orderName,
  outcomeOf,
  paid,
  type OrderInfo,
  type PayArg,
  type PaymentEnded,
  type Till,
} from './till'
import { getCacheKey } from './tradeKeys'

/** The parameters of the payment popover. */
export interface Payment {
  orderInfo: OrderInfo
  myAccount: PayAccount
  /** The trade key of this payment. It stays the same when the password is asked for again. */
  payMiyao: string
  /** The server rejected the first password. */
  isAgain?: boolean
}

/** The result of the popover, unless it was dismissed. */
export type Decision = { pass: string } | { isPaidByWechat: true }

/** A screen that the user must visit before he can pay, and the toast that tells him why. */
class Detour {
  constructor(
    readonly reason: string,
    readonly screen: string,
    readonly params?: Row,
  ) {}
}

export async function order_Payment(app: Till, arg: PayArg, onEnd?: PaymentEnded): Promise<Row | undefined> {
  const orderInfo =
    arg.app_id === '020' ? await app.stage.whileLoading(loadOrderInfo(app, arg), '支付中...') : { ...arg }
  return orderInfo && pay(app, orderInfo, onEnd)
}

export function confirmPayCall(app: Till, orderInfo: OrderInfo): Promise<Row | undefined> {
  return pay(app, orderInfo)
}

async function pay(app: Till, orderInfo: OrderInfo, onEnd?: PaymentEnded): Promise<Row | undefined> {
  const isOrder = orderInfo.app_id === '020'
  const earlier = await app.attempts.resume(nameOf(orderInfo), {
    find: isOrder ? async ({ note }) => stateOf(orderInfo, note) : undefined,
  })
  const objection = earlier === 'absent' && isOrder && objectionTo(app, orderInfo)
  if (objection) return void app.api.presentToast(objection)

  const outcome = earlier === 'absent' ? await begin(app, orderInfo) : earlier?.answer
  const result = outcome instanceof Detour ? orderInfo : (outcome ?? orderInfo)
  if (isPaid(result) && isOrder && !orderInfo.isMeal) void moveStock(app, saleOf(orderInfo))

  // Neither is awaited: the payment has ended, and the next may begin.
  const navigated = Promise.resolve(onEnd?.(result))
  if (outcome instanceof Detour) void navigated.finally(() => takeDetour(app, outcome))
  return result
}

async function begin(app: Till, orderInfo: OrderInfo): Promise<Row | Detour | undefined> {
  const payment = await app.stage.whileLoading(prepare(app, orderInfo), '支付中...')
  if (!payment) return { ...orderInfo, isUnprepared: true }
  return payment instanceof Detour ? payment : askAndSubmit(app, payment)
}

/** Asks for the password as often as the server wants it. Gives nothing when the wallet clearly paid nothing. */
async function askAndSubmit(app: Till, payment: Payment): Promise<Row | Detour | undefined> {
  for (let isAgain = false; ; isAgain = true) {
    const cssClass = isAgain ? 'QoxPopover' : 'QoxPopoverPwd'
    const params = { ...payment, isAgain }
    const decision = await app.stage.popover<Decision>('CartPayAddPopPage', params, { cssClass })
    if (!decision || 'isPaidByWechat' in decision) return undefined

    const answer = await subPayment(app, payment, decision.pass)
    if (answer instanceof Detour || isPaid(answer) || answer?.isUnanswered) return answer
    if (!answer || outcomeOf(answer) !== 'password') return undefined
  }
}

/** An order as it is now, so that its real amount is shown and paid. */
async function loadOrderInfo(
  app: Till,
  arg: Extract<PayArg, { app_id: '020' }>,
): Promise<OrderInfo | undefined> {
  const order = await readOrder(app, arg)
  if (!order?.id) {
    app.api.presentToast('订单数据异常!')
    return undefined
  }
  // Canteen orders keep their number in `order_no`, and never span several merchants.
  const meal = 'order_no' in arg && { order_code: order.order_no, is_parent: '否', isMeal: true }
  return { ...order, ...meal, app_id: arg.app_id }
}

/** The order, {} when there is none; nothing without an answer, or after a refusal, which says nothing about it. */
export async function readOrder({ api }: Till, arg: Row): Promise<Row | undefined> {
  const [table, condition] =
    'order_no' in arg
      ? (['srv_rear_order_info_basic', eq('order_no', arg.order_no)] as const)
      : (['srv_rear_mall_order_basic', eq('id', arg.orderId)] as const)
  // The server ignores an empty condition, and would offer somebody else's order for payment.
  const order = isUnset(condition.value) ? undefined : await api.post(readingOne(table, [condition]))
  return isAnswered(order) ? order : undefined
}

function objectionTo({ attempts }: Till, orderInfo: OrderInfo): string | undefined {
  const { order_status, order_amount } = orderInfo
  if (order_status !== '待付款') return `订单状态:${textOf(order_status)}`
  if (isPaid(attempts.lastAnswer(nameOf(orderInfo)))) return '订单已支付'
  return (yuanOf(order_amount) ?? -1) < 0 ? '订单数据异常!' : undefined
}

/** What an order says about an earlier payment whose answer was lost. */
function stateOf(order: Row, { isWithWechat }: Row = {}): Finding<Response> {
  const order_status = textOf(order.order_status)
  if (['关闭', ''].includes(order_status)) return 'absent'
  // WeChat tells the school in its own time, and the wallet books no stock for it.
  if (order_status === '待付款') return isWithWechat ? 'unclear' : 'absent'
  return { answer: isWithWechat ? order : paid }
}

/** What a person would call the same payment. */
export function nameOf(orderInfo: OrderInfo): string {
  const { app_id, meterNo, order_amount } = orderInfo
  return app_id === '020' ? orderName(orderIdOf(orderInfo)) : [app_id, meterNo, order_amount].join(' ')
}

/** By the code on the spot, the next scan finds the order of an unclear payment. */
export function noteOf({ id, merchant_code, order_amount, pay_method }: OrderInfo): Row | undefined {
  return pay_method === '现场收费' ? { orderId: id, code: codeOf(merchant_code, order_amount) } : undefined
}

async function prepare(app: Till, orderInfo: OrderInfo): Promise<Payment | Detour | undefined> {
  const myAccount = await getPayAccountByUId(app)
  if (!myAccount) return undefined
  if (!myAccount.hasPassword) {
    return new Detour('您还没有设置支付密码,请先设置支付密码!', 'ModifyPayPassPage')
  }
  const payMiyao = await getCacheKey(app, myAccount)
  return payMiyao ? { orderInfo, myAccount, payMiyao } : undefined
}

/** Sends the payment and returns the server's answer. Failures are shown to the user here. */
async function subPayment(app: Till, payment: Payment, pass: string): Promise<Row | Detour | undefined> {
  const { api, device, events, stored, users } = app
  const { orderInfo, myAccount, payMiyao } = payment
  events.publish('to_newcap_pay_loading')

  const signKey = await stored.get('pay_signkey')
  if (!signKey) return new Detour('您还没有绑定手机,请先绑定手机!', 'BindSignkeyPage')
  const user = orderInfo.app_id === 'newcapec_account' ? await users.getSysUserInfo() : {}
  if (!user) return void api.presentToast('提交支付信息异常,请稍候再试')
  const proof = { pass, device: await device.shell.deviceId(), key: payMiyao }
  const request = signed(paymentRequest(orderInfo, myAccount, proof, user), signKey)
  const answer = await send(app, orderInfo, request)
  if (!answer) return { ...orderInfo, isUnanswered: true }

  const message = textOf(answer.resultMessage)
  switch (outcomeOf(answer)) {
    case 'paid':
      api.presentToast(message || '支付成功')
      break
    case 'password':
      api.presentToast(message)
      break
    default:
      if (message.includes('签名验证失败'))
        return new Detour('签名验证失败,请重新绑定手机!', 'BindSignkeyPage', { arg: 'rebind' })
      api.presentToast(message || '支付失败')
  }
  return answer
}

/** Gives nothing while nobody knows whether the money was taken. An order is then looked at, and paid again as it is. */
function send(app: Till, orderInfo: OrderInfo, request: Query): Promise<Row | undefined> {
  const { api, attempts, stage } = app
  const { app_id, id, isMeal, order_no } = orderInfo
  const isOrder = app_id === '020'
  // The card top-up screen has its own progress panel.
  const whilePaying = <Result>(work: Promise<Result>) =>
    app_id === 'newcapec_account' ? work : stage.whileLoading(work, '支付中...', { isDismissable: false })

  async function find(): Promise<Finding<Response>> {
    const order = await whilePaying(readOrder(app, isMeal ? { order_no } : { orderId: id }))
    const state = order && stateOf(order)
    return typeof state === 'object' ? state : 'unclear'
  }
  return attempts.send(nameOf(orderInfo), () => whilePaying(api.post(request, longPatience)), {
    // Whoever sees that the order is paid doesn't pay again, but its goods have left the stock all the same.
    note: noteOf(orderInfo) ?? (isOrder && !isMeal ? { movement: saleOf(orderInfo) } : undefined),
    find: isOrder ? find : undefined,
    isClear: (answer) => outcomeOf(answer) !== 'unclear',
    isMade: isPaid,
    isLasting: isOrder,
    silence: '提交支付信息异常,请稍候再试。再次支付前请先核对账单',
  })
}

/** Books the ordered goods out of the shop's stock. */
function saleOf({ id: order_id, is_parent }: OrderInfo): Movement {
  return { order_id, is_parent, order_details_code: '', io_mode: '下单' }
}

async function takeDetour({ api }: Till, { reason, screen, params }: Detour) {
  await api.nativeOpenPage(screen, params)
  api.presentToast(reason)
}
