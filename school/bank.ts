// The school's bank. A payment needs the right password, phone, signature and one-time key. A transfer to another user
// needs only the password. An order can be paid only once.
import { createHash, randomInt } from 'node:crypto'
import { now, type Ask } from './area'
import { freePackets, merchantOf, merchantOrdersOf, prepareLines } from './mall'
import { Refusal, type Row } from './query'
import type { School } from './school'

export interface Account extends Row {
  user_number: string
  /** The account's public identifier in codes and payments. */
  signature: string
  account_state: string
  balance: number
  /** Six digits, or empty if the holder has not set one. */
  pay_password: string
  /** Wrong passwords since the last right one. */
  wrong: number
}

interface Charge {
  amount: unknown
  /** The label on the bill. */
  trade_type: string
  trade_details: string
  order_no?: unknown
  payee?: Account
}

export function accountOf(school: School, column: 'user_number' | 'signature', value: unknown) {
  return (school.store.rows('bank_accounts') as Account[]).find((row) => row[column] === value)
}

/** Returns the account that a payment names. Refuses it if it is frozen, or belongs to another user. */
export function ownAccount({ school, user, data }: Ask): Account {
  const account = accountOf(school, 'signature', data.pay_signature)
  if (account?.user_number !== user.user_number) throw new Refusal('支付账户与登录用户不符')
  if (account!.account_state !== '正常') throw new Refusal('您的账户已被冻结')
  return account!
}

/** Takes the money for a payment that the user's phone has signed. `done` then records what was paid for. */
export function takeSigned(ask: Ask, charge: Charge, done?: () => void): Row {
  const { data } = ask
  const account = ownAccount(ask)
  if (signatureOf(data, signingKeyOf(ask, data.pay_account_device_key)) !== data.sign)
    throw new Refusal('签名验证失败')
  if (isRepeated(ask)) return booked
  const key = keyOf(ask, account)
  const question = askPassword(account, data.pay_password)
  if (question) return question
  book(ask, account, charge)
  Object.assign(key, { state: '已使用', sign: data.sign })
  done?.()
  return booked
}

export const booked = { resultCode: 'SUCCESS', resultMessage: '支付成功' }

/**
 * Returns whether this signed payment was booked before. If the connection breaks before the response, browsers send a
 * request again by themselves. It gets the first response: after a refusal, the user would pay again.
 */
export function isRepeated({ data, school }: Ask): boolean {
  return !!data.sign && school.store.rows('bank_keys').some(({ sign }) => sign === data.sign)
}

/** Returns the payment's one-time trade key. Refuses it if it is used, or belongs to another account or phone. */
export function keyOf({ school, data }: Ask, { signature }: Account): Row {
  const { pay_account_pay_key: key_no, pay_account_device_key: terminal_no } = data
  const keys = school.store.rows('bank_keys')
  // Phones keep their keys when the demo school is restarted, so it accepts those that it doesn't know.
  const unknown = { key_no, account_code: signature, terminal_no, state: '有效' }
  const key = keys.find((row) => row.key_no === key_no) ?? unknown
  const isOwn = key.account_code === signature && key.terminal_no === terminal_no
  if (!isOwn || key.state !== '有效' || !/^\d{12}$/.test(String(key_no)))
    throw new Refusal('支付密钥无效,请重新支付')
  if (key === unknown) keys.push(key)
  return key
}

/** Returns the answer that asks for the password if it is missing or wrong, and undefined if it is right. */
export function askPassword(account: Account, typed: unknown): Row | undefined {
  if (!account.pay_password) throw new Refusal('您还没有设置支付密码')
  if (account.wrong >= 5) throw new Refusal('支付密码错误次数过多,请通过忘记密码重新设置')
  if (!typed) return { resultCode: 11, resultMessage: '请输入支付密码' }
  account.wrong = typed === account.pay_password ? 0 : account.wrong + 1
  return account.wrong ? { resultCode: 10, resultMessage: '支付密码错误,请重新输入' } : undefined
}

export function book({ school, user }: Ask, account: Account, { amount, payee, ...trade }: Charge) {
  const yuan = Number(amount)
  if (isBooked(school, trade.order_no)) throw new Refusal('订单已支付')
  if (!(yuan > 0) || cents(yuan) !== yuan) throw new Refusal('支付金额错误')
  if (account.balance < yuan) throw new Refusal('余额不足,请先充值')
  enter(school, account, -yuan, trade)
  const received = { ...trade, trade_type: '收款', trade_details: `${user.real_name}向您付款${yuan}元` }
  if (payee) enter(school, payee, yuan, received)
}

/** Pays each merchant of a shop order their share. The platform bears a discount (red packet) on the whole order. */
export function payShops({ school, user }: Ask, order: Row) {
  for (const part of merchantOrdersOf(school, order)) {
    const payee = accountOf(school, 'user_number', merchantOf(school, part.merchant_code)?.merchant_uid)
    const yuan = cents(Number(part.order_amount) + Number(part.kd_discount_amount ?? 0))
    const trade_details = `${user.real_name}向您付款${yuan}元`
    if (payee) enter(school, payee, yuan, { trade_type: '收款', trade_details, order_no: part.order_code })
  }
}

/** Refunds a customer from the merchant's account. `customer` and `merchant` are user numbers. */
export function payBack(school: School, customer: unknown, merchant: unknown, amount: unknown, what: string) {
  const move = (user_number: unknown, yuan: number) => {
    const account = accountOf(school, 'user_number', user_number)
    if (account) enter(school, account, yuan, { trade_type: '退款', trade_details: what })
  }
  move(customer, Number(amount))
  move(merchant, -Number(amount))
}

/** Returns whether an order was paid. A top-up also has an `order_no`, which the user's phone has chosen. */
export function isBooked(school: School, order_no: unknown): boolean {
  const isPayment = (trade: Row) => trade.order_no === order_no && trade.trade_type !== '充值'
  return !!order_no && school.store.rows('bank_trades').some(isPayment)
}

/** Changes a balance, and adds the trade to the account's bills. */
export function enter(school: School, account: Account, yuan: number, trade: Row) {
  account.balance = cents(account.balance + yuan)
  const trades = school.store.rows('bank_trades')
  trades.push({
    id: trades.length + 1,
    user_number: account.user_number,
    trade_amount: Math.abs(yuan),
    trade_result: '成功',
    create_time: now(),
    ...trade,
  })
}

/** Issues ten one-time trade keys for a phone. */
export function issueKeys(school: School, account_code: unknown, terminal_no: unknown): Row[] {
  const keys = Array.from({ length: 10 }, () => ({
    key_no: String(randomInt(10 ** 11, 10 ** 12)),
    account_code,
    terminal_no,
    state: '有效',
  }))
  school.store.rows('bank_keys').push(...keys)
  return keys.map(({ key_no }) => ({ key_no }))
}

/**
 * Returns the key with which a phone signs its payments. It is calculated, not stored, so that the phone can still pay
 * after the demo school was restarted.
 */
export function signingKeyOf({ user }: Ask, device_key: unknown): string {
  return createHash('md5').update(`${user.user_number} ${device_key}`).digest('hex')
}

function signatureOf({ sign: _, ...row }: Row, key: string): string {
  const fields = Object.entries(row).map(([name, value]) => `${name}=${value}`)
  return createHash('md5')
    .update([...fields, `key=${key}`].join('&'))
    .digest('hex')
    .toUpperCase()
}

const cents = (yuan: number) => Math.round(yuan * 100) / 100

/** Returns an unpaid order of the shop or the canteen, by a payment's `order_id` or by its number. */
export function unpaidOrder(school: School, wanted: { order_id: unknown } | { number: unknown }): Row {
  const tables = ['srv_rear_mall_order_basic', 'srv_rear_order_info_basic']
  const order = tables
    .flatMap((table) => school.store.rows(table))
    .find((row) =>
      'order_id' in wanted ? orderIdOf(row) === String(wanted.order_id) : numberOf(row) === wanted.number,
    )
  if (!order) throw new Refusal('订单不存在')
  // The orders of several merchants are paid together or one by one, but none of them twice.
  const parts = order.is_parent === '是' ? merchantOrdersOf(school, order) : []
  if ([order, ...parts].some(({ order_status }) => order_status !== '待付款'))
    throw new Refusal('订单已支付或已关闭')
  // After a transfer whose answer got lost, the order still looks unpaid.
  if (isBooked(school, numberOf(order))) throw new Refusal('订单已支付')
  return order
}

/** Marks an order as paid, together with its child orders when it spans several merchants. */
export function markPaid(school: School, order: Row) {
  const shop = school.store.rows('srv_rear_mall_order_basic')
  const parts = shop.filter((row) => order.order_code && row.parent_order_code === order.order_code)
  for (const row of [order, ...parts]) {
    const order_status = row.order_no ? '待制作' : row.delivery_mode === '堂食' ? '待评价' : '准备中'
    Object.assign(row, { order_status, pay_status: '是', pay_time: now(), is_booked_out: false })
    if (!row.order_code) continue
    prepareLines(school, row)
    freePackets(school, row, '待付款')
  }
}

/** Payments name a canteen order by its number, and a shop order by its id. */
const orderIdOf = (order: Row) => String(order.order_no ?? order.id)

export const numberOf = (order: Row) => order.order_code ?? order.order_no
