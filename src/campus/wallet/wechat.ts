// Payment through the WeChat app, shared by the wallet, the shop and tuition fees.
import type { OneRow } from '../../backend/api'
import { fallbackClientAddress } from '../../backend/deployment'
import { desc, eq, readingOne, textOf, type Response, type Row } from '../../backend/records'
import type { RowOf, Value } from '../../backend/tables'
import { noAnswerToRead, type Remember } from '../../backend/writes'
import { paid, unpaid, type Till } from './till'

/** The school's WeChat merchant account. It is held only in memory, while a screen pays. */
export interface WxPayAccount {
  appId: string
  payKey: string
}

export interface WechatOrder {
  type: 'recharge' | 'o2o' | 'tuition'
  order_no: string
  /** WeChat takes whole fen. */
  fen: number
  /** What the payer reads in WeChat. */
  body: string
  /** The chosen fees of a tuition payment. */
  optionids?: string
  /** The service that is notified of the order before WeChat opens, and its extra data. */
  notice: string
  more?: () => Promise<Row>
  /** The error texts for a refused order and for a failed WeChat payment. */
  refused: (answer: Row) => string
  /**
   * Called if a response about the order was lost, or came after the user had left and perhaps begun to pay again. The
   * order may be stored, so a retry must use the same order number.
   */
  onLost?: () => void
  failed: string
}

/**
 * The timeout in milliseconds. It is longer than for other requests, because the school has to ask WeChat in turn, but
 * limited, because no other payment can begin meanwhile.
 */
const wechatPatience = 30_000

const withoutWechat = ({ device }: Till) =>
  device.platform === 'web' ? '浏览器不支持微信支付，请使用手机APP!' : '请先安装微信客户端再进行支付!'

/** Warns at once when WeChat is not installed. */
export async function askForWechat(app: Till): Promise<void> {
  const { api, device } = app
  try {
    if (!(await device.wechat.isInstalled())) api.presentToast(withoutWechat(app))
  } catch (reason) {
    await api.alertSingleTips({ message: `Failed: ${reason instanceof Error ? reason.message : reason}` })
  }
}

/**
 * Reads the school's WeChat configuration for a purpose; undefined without an answer. Shows a toast when the row lacks
 * `pay_arg`.
 */
export async function getWxConfigPara(
  { api }: Till,
  use_for: 'o2o' | '学费',
): Promise<OneRow<RowOf<'srv_fin_net_pay_account'>> | undefined> {
  const row = await api.post(
    readingOne('srv_fin_net_pay_account', [eq('pay_type', '微信'), eq('use_for', use_for)], {
      order: [desc('create_time')],
    }),
  )
  if (row && !row.pay_arg) {
    api.presentToast(row.resultMessage || '微信配置参数错误,请稍候再试,或联系管理员!')
  }
  return row
}

/** Parses "PAY_APPID#…;PAY_KEY#…", which may contain markup from a rich-text editor. */
export function wxPayAccount(pay_arg: Value): WxPayAccount {
  const items = textOf(pay_arg)
    .replace(/<[^>]*>/g, '')
    .split(';')
  const values = Object.fromEntries(items.map((item) => item.trim().split('#').slice(0, 2)))
  return { appId: values.PAY_APPID ?? '', payKey: values.PAY_KEY ?? '' }
}

/**
 * Runs `pay`, but resolves to `unpaid` if the user has `left` before WeChat opens. No money was taken by then, so the
 * next payment need not wait for a response to this one.
 */
export function untilWechatOpens(
  left: Promise<void>,
  remember: Remember,
  pay: (remember: Remember) => Promise<Response | undefined>,
): Promise<Response | undefined> {
  let hasOpened = false
  const paying = pay((note) => {
    hasOpened = true
    return remember(note)
  })
  return Promise.race([paying, left.then(() => (hasOpened ? paying : unpaid))])
}

/**
 * Prepares the order, notifies the school and opens WeChat, unless `isWanted` says that the user has left. Resolves to
 * undefined if WeChat doesn't say whether it took the money; failures are shown to the user here. Calls `remember` just
 * before WeChat opens, because no money can be taken earlier.
 */
export async function payByWechat(
  app: Till,
  { appId, payKey }: WxPayAccount,
  order: WechatOrder,
  isWanted: () => boolean,
  remember?: Remember,
): Promise<Response | undefined> {
  const { api, device } = app
  // Without WeChat nobody could pay the order. If the check itself fails, WeChat may still open.
  if (!(await device.wechat.isInstalled().catch(() => true))) {
    api.presentToast(withoutWechat(app))
    return unpaid
  }
  const prepared = await unifiedOrder(app, order)
  if (!prepared || !isWanted()) return loseOrder(app, order, isWanted)
  // For tuition, a server may send only `return_code`, which says that the request was understood.
  const { return_code, result_code } = prepared
  if ((result_code || (order.type === 'tuition' && return_code)) !== 'SUCCESS') {
    api.presentToast(order.refused(prepared))
    return unpaid
  }
  const noticed = await noticeServer(app, order, prepared)
  if (!noticed || !isWanted()) return loseOrder(app, order, isWanted)
  if (noticed.resultCode !== 'SUCCESS') {
    api.presentToast(noticed.resultMessage || order.refused({}))
    return unpaid
  }

  await remember?.({ order_no: order.order_no })
  try {
    const answer = await device.wechat.sendPaymentRequest({
      partnerid: prepared.mch_id,
      prepayid: prepared.prepay_id,
      noncestr: prepared.nonce_str,
      timestamp: String(Date.now()),
      sign: prepared.sign,
      appId,
      payKey,
    })
    return answer === 'unknown' ? undefined : paid
  } catch {
    await remember?.(false)
    api.presentToast(order.failed)
    return unpaid
  }
}

function loseOrder({ api }: Till, { onLost }: WechatOrder, isWanted: () => boolean) {
  if (isWanted()) api.presentToast(noAnswerToRead)
  onLost?.()
  return unpaid
}

/** Resolves to "SUCCESS" if the school has the payment, or to a text for the user; undefined without a clear answer. */
export async function orderQuery({ api }: Till, order_no: string): Promise<string | undefined> {
  const address = `${api.url}/qvsys/anonymous/weixin/orderquery?order_no=${encodeURIComponent(order_no)}`
  return textOf((await answerOf<Row>(api, address))?.messages) || undefined
}

function unifiedOrder({ api }: Till, order: WechatOrder): Promise<Row | undefined> {
  const question = {
    total_fee: order.fen,
    spbill_create_ip: fallbackClientAddress,
    out_trade_no: order.order_no,
    body: order.body,
    type: order.type,
    ...(order.optionids && { optionids: order.optionids }),
  }
  const values = Object.entries(question).map(([name, value]) => `${name}=${encodeURIComponent(value)}`)
  return answerOf(api, `${api.url}/qvsys/wx/unifiedorder?${values.join('&')}`)
}

async function noticeServer(
  { api, device, stored }: Till,
  { order_no, fen, body, optionids, notice, more }: WechatOrder,
  { sign, prepay_id }: Row,
): Promise<Response | undefined> {
  const row = {
    tx_no: String(order_no),
    charge_amount: String(fen),
    sign: String(sign),
    device_id: await device.shell.deviceId(),
    remark: body,
    order_no: String(order_no),
    trade_sn: String(prepay_id),
    ...(optionids && { optionids }),
    recharge_no: await stored.get('user_number'),
    ...(await more?.()),
  }
  const query = { interfaceName: 'add', serviceName: notice, data: [row] }
  return answerOf(api, `${api.url}/qvsys/add?serviceName=${notice}`, query)
}

function answerOf<Answer>(api: Till['api'], address: string, body: Row = {}): Promise<Answer | undefined> {
  return api.post_url<Answer>(address, body, wechatPatience)
}
