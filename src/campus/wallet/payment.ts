// One payment, step by step: load the order and the account, ask for the password, send, report the outcome.
import { adding, eq, readingOne, textOf, type Row } from '../../backend/records'
import { getPayAccountByUId, isEmpty, type PayAccount } from './account'
import { paymentRequest, signed } from './requests'
import { isPaid, paymentPatience, type OrderInfo, type PayArg, type PaymentEnded, type Till } from './till'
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

export function order_Payment(app: Till, arg: PayArg, onEnd?: PaymentEnded): Promise<Row | undefined> {
  return pay(app, loadOrderInfo(app, arg), onEnd)
}

export function confirmPayCall(app: Till, orderInfo: OrderInfo): Promise<Row | undefined> {
  return pay(app, Promise.resolve(orderInfo))
}

async function pay(
  app: Till,
  ordered: Promise<OrderInfo | undefined>,
  onEnd?: PaymentEnded,
): Promise<Row | undefined> {
  const payment = await app.stage.whileLoading(prepare(app, ordered), '支付中...')
  const orderInfo = await ordered
  if (!orderInfo) return undefined
  const outcome = payment instanceof Detour ? payment : payment && (await askAndSubmit(app, payment))
  const result = outcome instanceof Detour ? orderInfo : (outcome ?? orderInfo)

  // Neither is awaited: the payment has ended, and the next may begin.
  const navigated = Promise.resolve(onEnd?.(result))
  if (outcome instanceof Detour) void navigated.finally(() => takeDetour(app, outcome))
  return result
}

/** Asks for the password as often as the server wants it. Gives nothing when the wallet clearly paid nothing. */
async function askAndSubmit(app: Till, payment: Payment): Promise<Row | Detour | undefined> {
  const { stage } = app
  for (let isAgain = false; ; isAgain = true) {
    const cssClass = isAgain ? 'QoxPopover' : 'QoxPopoverPwd'
    const decision = await stage.popover<Decision>('CartPayAddPopPage', { ...payment, isAgain }, { cssClass })
    if (!decision || 'isPaidByWechat' in decision) return undefined

    const submission = subPayment(app, payment, decision.pass)
    // The card top-up screen has its own progress panel.
    const hasPanel = payment.orderInfo.app_id === 'newcapec_account'
    const answer = await (hasPanel
      ? submission
      : stage.whileLoading(submission, '支付中...', { isDismissable: false }))
    if (answer instanceof Detour || isPaid(answer)) return answer
    if (answer?.isUnanswered) return { ...payment.orderInfo, ...answer }
    if (!wantsPassword(answer)) return undefined
  }
}

export async function userQrcodePay(
  app: Till,
  merchant_code: string,
  amount: string | number,
): Promise<void> {
  const user_number = await app.stored.get('user_number')
  const answer = await app.api.post({
    interfaceName: 'add',
    serviceName: 'srv_rear_mall_order_basic',
    queryMethod: 'commonAdd',
    condition: [],
    data: [
      {
        merchant_code,
        total_amount: amount,
        discount_amount: 0,
        kd_discount_amount: 0,
        order_amount: amount,
        pay_method: '现场收费',
        delivery_mode: '堂食',
        delivery_fee: 0,
        pack_charge: 0,
        pay_uid: user_number,
        delivery_room_code: '',
        delivery_address: '',
        receive_name: '',
        contact_way: '',
        delivery_volume: 0,
        delivery_weight: 0,
        order_status: '待付款',
        is_parent: '否',
        create_user: user_number,
      },
    ],
  })
  const orderId = answer?.ids?.[0]?.id
  if (orderId) await order_Payment(app, { app_id: '020', orderId })
  else app.api.presentToast(answer?.resultMessage || '操作失败')
}

/** A top-up uses the requested amount; an order is loaded, so that its real amount is shown and paid. */
async function loadOrderInfo({ api }: Till, arg: PayArg): Promise<OrderInfo | undefined> {
  if (arg.app_id !== '020') return { ...arg }
  const [table, condition] =
    'order_no' in arg
      ? ['srv_rear_order_info_basic', eq('order_no', arg.order_no)]
      : ['srv_rear_mall_order_basic', eq('id', arg.orderId)]
  // The server ignores an empty condition, and would offer somebody else's order for payment.
  const order = isEmpty(condition.value) ? undefined : await api.post(readingOne(table, [condition]))
  if (!order?.id) {
    api.presentToast('订单数据异常!')
    return undefined
  }
  // Canteen orders keep their number in `order_no`, and never span several merchants.
  const meal = 'order_no' in arg && { order_code: order.order_no, is_parent: '否', isMeal: true }
  return { ...order, ...meal, app_id: arg.app_id }
}

async function prepare(
  app: Till,
  ordered: Promise<OrderInfo | undefined>,
): Promise<Payment | Detour | undefined> {
  const orderInfo = await ordered
  if (!orderInfo) return undefined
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
  const proof = { pass, device: await device.shell.deviceId(), key: payMiyao }
  const request = user && signed(paymentRequest(orderInfo, myAccount, proof, user), signKey)
  const answer = request && (await api.post(request, paymentPatience))
  if (!answer || saysNothing(answer)) {
    api.presentToast('提交支付信息异常,请稍候再试。再次支付前请先核对账单')
    return request && { isUnanswered: true }
  }

  const message = textOf(answer.resultMessage)
  if (isPaid(answer)) {
    api.presentToast(message || '支付成功')
    if (orderInfo.app_id === '020' && !orderInfo.isMeal) void updateSupplyNum(app, orderInfo)
  } else if (wantsPassword(answer)) {
    api.presentToast(message)
  } else if (message.includes('签名验证失败')) {
    return new Detour('签名验证失败,请重新绑定手机!', 'BindSignkeyPage', { arg: 'rebind' })
  } else {
    api.presentToast(message || '支付失败')
  }
  return answer
}

/** Without a refusal, a code or a message, nobody knows whether the money was taken. */
function saysNothing({ state, resultCode, resultMessage }: Row): boolean {
  return state !== 'FAILURE' && isEmpty(resultCode) && !resultMessage
}

/** The server refused the password, or wants one after all. */
function wantsPassword(answer: Row | undefined): boolean {
  return ['10', '11'].includes(String(answer?.resultCode))
}

/** Books the ordered goods out of the shop's stock. */
function updateSupplyNum({ api }: Till, { id: order_id, is_parent }: OrderInfo) {
  return api.post(
    adding('srv_rear_mall_goods_supply_number', [
      { order_id, is_parent, order_details_code: '', io_mode: '下单' },
    ]),
  )
}

async function takeDetour({ api }: Till, { reason, screen, params }: Detour) {
  await api.nativeOpenPage(screen, params)
  api.presentToast(reason)
}
