import { expect, it, vi } from 'vitest'
import { over } from '../../backend/finding'
import type { Row } from '../../backend/records'
import { hold, settled } from '../../testing/fakeApp'
import { fakeTill, soundAccount, tradeKeys } from '../../testing/fakeTill'
import { findAccount, getPayAccountByUId } from './account'
import './payment' // preloaded: the wallet imports it with the first payment, perhaps under fake timers
import { walletOf } from './service'
import type { PayArg } from './till'

const order = { id: 77, order_code: 'O77', order_amount: 12.5, order_status: '待付款', is_parent: '否' }
const school = {
  srv_rear_mall_order_basic_select: order,
  srv_pay_qrcode_account_mgmt_select: soundAccount,
  srv_pay_qrcode_trade_key: tradeKeys('K1', 'K2'),
  srv_pay_qrcode_trade_record_order: { state: 'SUCCESS', resultCode: 'SUCCESS', resultMessage: '支付成功' },
  srv_rear_mall_goods_supply_number: { state: 'SUCCESS' },
}
const withWechat = {
  srv_fin_net_pay_account_select: { pay_arg: 'PAY_APPID#wx1;PAY_KEY#k' },
  unifiedorder: { result_code: 'SUCCESS' },
  srv_wechat_o2o_Trade_service: { resultCode: 'SUCCESS' },
}
const shopOrder: PayArg = { app_id: '020', orderId: 77 }
const password = { pass: '123456' }
const paid = 'srv_pay_qrcode_trade_record_order'

type Play = Parameters<typeof fakeTill>[0]

async function play(changes: Play, arg = shopOrder) {
  const till = fakeTill({ ...changes, school: { ...school, ...changes.school } })
  const result = await walletOf(till.app).order_Payment(arg)
  await settled() // the stock movement is sent in the background
  const services = till.sent.map(({ body }) => body.serviceName as string)
  return { ...till, result, services }
}

it('pays an order and takes its goods out of the stock', async () => {
  const { result, toasts, opened, written, isLoading } = await play({ decisions: [password] })
  expect(result).toMatchObject({ resultCode: 'SUCCESS' })
  expect(toasts).toEqual(['支付成功'])
  expect(opened).toMatchObject([
    ['CartPayAddPopPage', { orderInfo: { ...order, app_id: '020' }, payMiyao: 'K1' }],
  ])
  expect(JSON.stringify(opened)).not.toContain(soundAccount.pay_password)
  expect(written(paid)).toMatchObject([{ order_id: 77, pay_password: '123456', pay_account_pay_key: 'K1' }])
  await settled()
  expect(written('srv_rear_mall_goods_supply_number')).toEqual([
    { order_id: 77, is_parent: '否', order_details_code: '', io_mode: '下单' },
  ])
  expect(isLoading()).toBe(false)
})

it.each([
  ['srv_rear_mall_order_basic_select', undefined, undefined],
  ['srv_pay_qrcode_account_mgmt_select', soundAccount, 77],
  ['srv_pay_qrcode_account_mgmt_select', undefined, 77],
  ['srv_pay_qrcode_trade_key', undefined, 77],
])('the back button ends the wait for %s, and the late response %o is ignored', async (slow, answer, id) => {
  const { app, opened, toasts, held } = fakeTill({ school: { ...school, [slow]: hold } })
  const giveUp: (() => void)[] = []
  app.stage.whileLoading = (work, _, { onDismiss } = {}) => (giveUp.push(onDismiss!), work)
  const payment = walletOf(app).order_Payment(shopOrder)
  await settled()
  giveUp.at(-1)!()
  expect((await payment)?.id).toBe(id)
  await held[0]!.release(answer)
  expect([opened, toasts]).toEqual([[], ['已取消支付']])
})

it('does not pay an order twice, even if its row still says unpaid', async () => {
  const { app, written, toasts } = await play({ decisions: [password, password] })
  await walletOf(app).order_Payment(shopOrder)
  expect([written(paid).length, toasts, walletOf(app).hasPaid(77)]).toEqual([
    1,
    ['支付成功', '订单已支付'],
    true,
  ])
  await app.login.clearSysCache()
  expect(walletOf(app).hasPaid(77)).toBe(false) // at another user's school, 77 is another order
})

it('reports the payment and updates the stock if the user cancels WeChat and then pays from the wallet', async () => {
  const { result, services } = await play({
    school: withWechat,
    wechat: { sendPaymentRequest: () => Promise.reject(new Error('cancelled')) },
    async decisions(_, question) {
      await question!.payByWechat(() => true)
      return password
    },
  })
  expect(result).toMatchObject({ resultCode: 'SUCCESS' })
  expect(services).toContain('srv_rear_mall_goods_supply_number')
})

it('does not pay an order again after a restart if WeChat has not yet told the school of the payment', async () => {
  const { toasts, kept } = await play({
    school: withWechat,
    decisions: async (_, question) => void (await question!.payByWechat(() => true)),
  })
  const later = await play({ stored: kept, decisions: [password] })
  expect([toasts, later.toasts, later.opened]).toEqual([[], ['订单已支付'], []])
})

it('pays an order that the user has confirmed on another screen', async () => {
  const { app, written } = fakeTill({ school, decisions: [password] })
  walletOf(app)
  app.events.publish('to_wallet_confirm_pay', { ...order, app_id: '020' })
  await expect.poll(() => written(paid)).toMatchObject([{ order_id: 77 }])
})

it('asks again after a wrong password, and uses the same trade key', async () => {
  const answers = [{ resultCode: '10', resultMessage: '支付密码错误' }, { resultCode: 0 }]
  const { result, written, opened } = await play({
    school: { [paid]: () => answers.shift()! },
    decisions: [{ pass: '000000' }, password],
  })
  expect(result).toEqual({ resultCode: 0 })
  expect(opened).toHaveLength(2)
  expect(written(paid).map((row) => [row.pay_password, row.pay_account_pay_key])).toEqual([
    ['000000', 'K1'],
    ['123456', 'K1'],
  ])
})

it('does not time out if the payment server takes 20 seconds for each response', async () => {
  vi.useFakeTimers()
  const slow = (row: Row) => () => new Promise<Row>((answer) => setTimeout(() => answer(row), 20_000))
  const payment = play({
    school: { srv_pay_qrcode_account_mgmt_select: slow(soundAccount), [paid]: slow({ resultCode: 0 }) },
    decisions: [password],
  })
  await vi.advanceTimersByTimeAsync(41_000)
  vi.useRealTimers()
  const { result, sent } = await payment
  expect(result).toEqual({ resultCode: 0 })
  expect(sent[1]!.body).toMatchObject({ serviceName: 'srv_pay_qrcode_account_mgmt_select', modle: 'pay' })
})

it.each([
  ['from the wallet lets the next order list send the stock movement', [undefined], 1],
  ['through WeChat, after a wrong password, leaves no stock movement to send', [{ resultCode: 10 }], 0],
])('a payment without a response %s', async (_, answers, count) => {
  const { app } = await play({
    school: { ...withWechat, [paid]: () => answers.shift() },
    wechat: { sendPaymentRequest: async () => 'unknown' },
    async decisions(_, question) {
      if (!question!.isAgain) return password
      await question!.payByWechat(() => true)
    },
  })
  const noted = await app.attempts.resume(
    ({ note }) => !!note?.movement,
    async () => over,
  )
  expect(noted).toHaveLength(count)
})

it('does not report an order as paid if it was closed after a payment without a response', async () => {
  const row = { ...order }
  const { app, toasts } = await play({
    school: { srv_rear_mall_order_basic_select: () => row, [paid]: undefined },
    decisions: [password],
  })
  row.order_status = '关闭'
  await walletOf(app).order_Payment(shopOrder)
  expect(toasts).toEqual(['订单状态:关闭'])
})

it('refuses a second payment while one is being sent, and accepts it afterwards', async () => {
  let answer!: (row: Row) => void
  const { app, written, toasts, sent } = fakeTill({
    school: { ...school, [paid]: () => new Promise<Row>((resolve) => (answer = resolve)) },
    decisions: [password, password],
  })
  const first = walletOf(app).order_Payment(shopOrder)
  await expect.poll(() => written(paid)).toHaveLength(1)
  const requests = sent.length

  const onEnd = vi.fn()
  expect(await walletOf(app).order_Payment(shopOrder, onEnd)).toBeUndefined()
  await walletOf(app).userQrcodePay('M1', 5)
  expect(toasts).toEqual(Array(2).fill('上一笔支付还在处理中,请勿重复支付!'))
  expect(sent).toHaveLength(requests)
  expect(onEnd).not.toHaveBeenCalled()

  answer({ resultCode: 1 }) // the money was not taken
  await first
  void walletOf(app).order_Payment(shopOrder)
  await expect.poll(() => written(paid)).toHaveLength(2)
})

it('opens the phone-binding screen on top of the screen that the caller opens after the payment', async () => {
  const { app, opened } = fakeTill({ school, stored: { pay_signkey: '' }, decisions: [password] })
  await walletOf(app).order_Payment(shopOrder, async () => {
    await new Promise((loaded) => setTimeout(loaded, 10))
    await app.api.nativeOpenPage('orderDetail')
  })
  const screens = ['CartPayAddPopPage', 'orderDetail', 'BindSignkeyPage']
  await expect.poll(() => opened.map(([name]) => name)).toEqual(screens)
})

const top = '您还没有设置支付密码,请先设置支付密码!'
const unpaid = { ...order, app_id: '020' }

it.each<[string, Play, unknown, string[], string?]>([
  ['the user closes the popover', { decisions: [undefined] }, unpaid, []],
  [
    'the user closes the popover after a wrong password',
    { school: { [paid]: { resultCode: 11 } }, decisions: [password] },
    unpaid,
    [],
  ],
  ['the user has paid through WeChat', { decisions: [{ isPaidByWechat: true }] }, unpaid, []],
  ['no order is found', { school: { srv_rear_mall_order_basic_select: {} } }, undefined, ['订单数据异常!']],
  [
    'the user has no account',
    { school: { srv_pay_qrcode_account_mgmt_select: {} } },
    unpaid,
    ['没有您的支付账户,请联系管理员!'],
  ],
  [
    'the account has no signature',
    { school: { srv_pay_qrcode_account_mgmt_select: { ...soundAccount, signature: '' } } },
    { ...unpaid, isUnprepared: true },
    ['您的账户没有签名信息,请联系管理员！'],
  ],
  [
    'the user has not set a payment password',
    { school: { srv_pay_qrcode_account_mgmt_select: { ...soundAccount, pay_password: 'null' } } },
    unpaid,
    [top],
    'ModifyPayPassPage',
  ],
  [
    'the phone is not bound to the account',
    { stored: { pay_signkey: '' }, decisions: [password] },
    unpaid,
    ['您还没有绑定手机,请先绑定手机!'],
    'BindSignkeyPage',
  ],
  [
    'the server refuses the signature',
    { school: { [paid]: { resultCode: 'E1', resultMessage: '签名验证失败' } }, decisions: [password] },
    unpaid,
    ['签名验证失败,请重新绑定手机!'],
    'BindSignkeyPage',
  ],
  [
    'the balance is too low',
    {
      school: { [paid]: { state: 'FAILURE', resultCode: 0, resultMessage: '余额不足' } },
      decisions: [password],
    },
    unpaid,
    ['余额不足'],
  ],
])('takes no money from the wallet if %s', async (_, changes, ending, texts, screen) => {
  const { result, toasts, opened, services, isLoading } = await play(changes)
  expect(result).toEqual(ending)
  await expect.poll(() => toasts).toEqual(texts)
  expect(opened.filter(([name]) => name !== 'CartPayAddPopPage').map(([name]) => name)).toEqual(
    screen ? [screen] : [],
  )
  expect(services).not.toContain('srv_rear_mall_goods_supply_number')
  expect(isLoading()).toBe(false)
})

it.each([
  ['已支付', 12.5, '订单状态:已支付'],
  [null, 12.5, '订单状态:'],
  ['待付款', null, '订单数据异常!'],
  ['待付款', '12,5', '订单数据异常!'],
])('refuses to pay an order with status "%s" and amount %j', async (order_status, order_amount, reason) => {
  const changed = { ...order, order_status, order_amount }
  const { toasts, opened } = await play({ school: { srv_rear_mall_order_basic_select: changed } })
  expect([toasts, opened]).toEqual([[reason], []])
})

it('pays an order whose amount is 0 after a discount', async () => {
  const free = { ...order, order_amount: '0.00' }
  const { written } = await play({
    school: { srv_rear_mall_order_basic_select: free },
    decisions: [password],
  })
  expect(written(paid)).toHaveLength(1)
})

it.each<PayArg>([
  { app_id: '020', orderId: '' },
  { app_id: '020', order_no: '' },
])('sends no request for an order without its key: %o', async (arg) => {
  const { result, services, toasts } = await play({ decisions: [password] }, arg)
  expect([result, services, toasts]).toEqual([undefined, [], ['订单数据异常!']])
})

it("does not ask for an account without its key, because the server would send another user's", async () => {
  const { app, sent } = fakeTill({ stored: { user_number: undefined } })
  await findAccount(app.api, 'signature', '')
  await getPayAccountByUId(app)
  expect(sent.filter(({ address }) => address.includes('module=pay'))).toEqual([])
})

it.each([
  ['', school[paid]],
  [', even if the payment gets no response', undefined],
])('pays a canteen order by its number, and sends nothing to the shop%s', async (_, answer) => {
  const meal = { id: 501, order_no: 'C9', order_status: '待付款', order_amount: '18.00' }
  const { written, services, opened } = await play(
    { school: { srv_rear_order_info_basic_select: meal, [paid]: answer }, decisions: [password] },
    { app_id: '020', order_no: 'C9' },
  )
  expect(opened[0]![1]!.orderInfo).toMatchObject({ order_code: 'C9', order_amount: '18.00' })
  expect(written(paid)).toMatchObject([{ order_id: 'C9', is_parent: '否' }])
  expect(services.filter((name) => name.includes('mall'))).toEqual([])
})

it('tops up the card of the user who is signed in now', async () => {
  const user = { card_sid: '6002', real_name: '李四', user_number: 'T1' }
  const { written, services } = await play(
    {
      school: { userService_select: { data: [user] }, srv_user_newcapec_recharge: { resultCode: 0 } },
      decisions: [password],
    },
    { app_id: 'newcapec_account', order_amount: 20 },
  )
  expect(written('srv_user_newcapec_recharge')).toMatchObject([{ card_no: '6002', student_name: '李四' }])
  expect(services).not.toContain('srv_rear_mall_goods_supply_number')
})
