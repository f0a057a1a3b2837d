import { expect, it } from 'vitest'
import type { Row } from '../../backend/records'
import type { Services } from '../../backend/services'
import { walletOf } from '../../campus/wallet/service'
import type { PayArg } from '../../campus/wallet/till'
import { hold, settled } from '../../testing/fakeApp'
import { fakeTill, soundAccount, tradeKeys } from '../../testing/fakeTill'
import { NavParams } from '../../ui/screen/Screen'
import { CartPayAddPopPage } from './CartPayAddPopPage'

const order = { id: 77, order_code: 'O77', order_amount: 18, order_status: '待付款' }
const school = {
  srv_rear_mall_order_basic_select: order,
  srv_rear_order_info_basic_select: { ...order, order_no: 'C9' },
  srv_pay_qrcode_account_mgmt_select: soundAccount,
  srv_fin_net_pay_account_select: { pay_arg: 'PAY_APPID#wx1;PAY_KEY#k' },
  unifiedorder: { result_code: 'SUCCESS', prepay_id: 'p1' },
  srv_pay_qrcode_trade_key: tradeKeys('K1', 'K2'),
  srv_wechat_o2o_Trade_service: { resultCode: 'SUCCESS' },
}

function till(play: Parameters<typeof fakeTill>[0] = {}) {
  const fake = fakeTill({ school, decisions: (name, params) => byWechat(fake.app)(name, params), ...play })
  return fake
}

/** Plays the buyer, who taps WeChat in the payment popover. */
const byWechat = (app: Services) => async (_: string, params?: Row) => {
  const popover = new CartPayAddPopPage(app, new NavParams(params))
  let decision: unknown
  popover.close = async (result) => void (decision = result)
  await popover.weixinPay()
  return decision
}

it.each([
  ['shop', { app_id: '020', orderId: 77 }, 77],
  ['canteen', { app_id: '020', order_no: 'C9' }, 'C9'],
] as const)("reports WeChat payments of %s orders with the wallet's order id", async (_, order, order_id) => {
  const { app, written } = till()
  await walletOf(app).order_Payment(order)
  expect(written('srv_wechat_o2o_Trade_service')).toMatchObject([{ order_id }])
})

// WeChat reports a payment to the school's server, which can take a while. Until then, the order shows as unpaid.
it.each<[string, () => Promise<'unknown' | void>, unknown]>([
  ['is not paid again after a WeChat payment', async () => {}, '订单已支付'],
  [
    'is paid again only if the user confirms, when WeChat returned no result',
    async () => 'unknown',
    expect.stringContaining('可能已经成功'),
  ],
  [
    'can be paid after a cancelled WeChat payment',
    () => Promise.reject(new Error('cancelled')),
    'CartPayAddPopPage',
  ],
])('an order %s', async (_, sendPaymentRequest, next) => {
  const { app, seen } = till({ wechat: { sendPaymentRequest }, alert: [0, 0] })
  await walletOf(app).order_Payment({ app_id: '020', orderId: 77 })
  seen.length = 0
  await walletOf(app).order_Payment({ app_id: '020', orderId: 77 })
  expect([seen[0]].flat()[0]).toEqual(next)
})

it('says that an order is already paid, once the server knows of its WeChat payment', async () => {
  let isReadable = true
  const { app, seen, written } = till({
    school: { ...school, srv_rear_mall_order_basic_select: () => (isReadable ? { ...order } : undefined) },
    wechat: { sendPaymentRequest: async () => ((isReadable = false), 'unknown') },
  })
  await walletOf(app).order_Payment({ app_id: '020', orderId: 77 })
  isReadable = true
  order.order_status = '待发货'
  await walletOf(app).order_Payment({ app_id: '020', orderId: 77 })
  order.order_status = '待付款'
  expect(seen.at(-1)).toContain('已经成功，没有重复提交')
  expect(written('srv_rear_mall_goods_supply_number')).toEqual([]) // the app updates the stock only for wallet payments
})

it.each<[string, PayArg, (popover: CartPayAddPopPage) => unknown]>([
  [
    'an order whose WeChat payment was cancelled',
    { app_id: '020', orderId: 77 },
    (popover) => popover.weixinPay(),
  ],
  [
    'a top-up whose password was wrong',
    { app_id: 'ele_meter', meterNo: 'E1', order_amount: 50 },
    (popover) => popover.changepwd('123456'),
  ],
])('%s can be paid after the app was restarted while the popover was open', async (_, payment, tap) => {
  const { app, kept, toasts } = till({
    school: { ...school, srv_user_recharge: { resultCode: '10', resultMessage: '密码错误' } },
    wechat: { sendPaymentRequest: () => Promise.reject(new Error('cancelled')) },
    decisions: (_, params) =>
      new Promise((decide) => {
        if (toasts.length) return // the second popover stays open
        const popover = new CartPayAddPopPage(app, new NavParams(params))
        popover.close = async (decision) => decide(decision)
        void tap(popover)
      }),
  })
  void walletOf(app).order_Payment(payment)
  await expect.poll(() => toasts).toHaveLength(1)
  await settled()
  const { app: restarted, seen } = fakeTill({ school, stored: kept })
  await walletOf(restarted).order_Payment(payment)
  expect(seen).toMatchObject([['CartPayAddPopPage', {}]])
})

it('closing the popover before WeChat opens ends the payment at once', async () => {
  const { app, held } = till({
    school: { ...school, unifiedorder: hold },
    async decisions(_, params) {
      void new CartPayAddPopPage(app, new NavParams(params)).weixinPay()
      await expect.poll(() => held).toHaveLength(1)
    },
  })
  expect(await walletOf(app).order_Payment({ app_id: '020', orderId: 77 })).toMatchObject(order)
})

it('does not pay an order again if its WeChat payment succeeded after the popover was closed', async () => {
  const answers = [
    () => Promise.reject(new Error('cancelled')),
    () => new Promise<void>((pay) => setTimeout(pay, 20)),
  ]
  const { app, seen } = till({
    wechat: { sendPaymentRequest: () => answers.shift()!() },
    async decisions(_, params) {
      const popover = new CartPayAddPopPage(app, new NavParams(params))
      popover.close = async () => {}
      await popover.weixinPay()
      void popover.weixinPay()
      await settled()
    },
  })
  await walletOf(app).order_Payment({ app_id: '020', orderId: 77 })
  await expect.poll(() => seen).toContain('微信支付成功!')
  await walletOf(app).order_Payment({ app_id: '020', orderId: 77 })
  expect(seen.at(-1)).toBe('订单已支付')
})

it.each([
  [soundAccount, true],
  [undefined, true],
  [{ ...soundAccount, account_state: '冻结' }, false],
])('with the account %j, says that WeChat is not installed: %s', async (account, isWarned) => {
  const { open, toasts } = fakeTill({
    school: { srv_pay_qrcode_account_mgmt_select: account },
    wechat: { isInstalled: async () => false },
  })
  await open(CartPayAddPopPage, { orderInfo: { app_id: '020' }, myAccount: soundAccount })
  expect(toasts.includes('请先安装微信客户端再进行支付!')).toBe(isWarned)
})
