import { expect, it } from 'vitest'
import { walletOf } from '../../campus/wallet/service'
import { fakeTill, soundAccount, tradeKeys } from '../../testing/fakeTill'
import { NavParams } from '../../ui/screen/Screen'
import { CartPayAddPopPage } from './CartPayAddPopPage'

const order = { id: 77, order_code: 'O77', order_amount: 18, order_status: '待付款' }
const school = {
  srv_rear_mall_order_basic_select: order,
  srv_pay_qrcode_account_mgmt_select: soundAccount,
  srv_fin_net_pay_account_select: { pay_arg: 'PAY_APPID#wx1;PAY_KEY#k' },
  unifiedorder: { result_code: 'SUCCESS', prepay_id: 'p1' },
  srv_pay_qrcode_trade_key: tradeKeys('K1', 'K2'),
  srv_wechat_o2o_Trade_service: { resultCode: 'SUCCESS' },
}

it.each([
  ['shop', {}, 77],
  ['canteen', { order_code: 'C9', order_no: 'C9', isMeal: true }, 'C9'],
])('the WeChat notice of a %s order names it as the wallet does', async (_, columns, order_id) => {
  const { app, written } = fakeTill({ school })
  const orderInfo = { app_id: '020', ...order, ...columns }
  await new CartPayAddPopPage(app, new NavParams({ orderInfo, myAccount: soundAccount })).weixinPay()
  expect(written('srv_wechat_o2o_Trade_service')).toMatchObject([{ order_id }])
})

// The school hears of it from WeChat, and until then the order still asks for its payment.
it.each<[string, () => Promise<'unknown' | void>, unknown]>([
  ['has paid is not paid again', async () => {}, '订单已支付'],
  ['may have paid is asked about', async () => 'unknown', expect.stringContaining('可能已经成功')],
  ['has not paid can be paid', () => Promise.reject(new Error('cancelled')), 'CartPayAddPopPage'],
])('an order that WeChat %s', async (_, sendPaymentRequest, next) => {
  const { app, seen } = fakeTill({ school, wechat: { sendPaymentRequest }, alert: [0, 0] })
  const payment = { orderInfo: { app_id: '020', ...order }, myAccount: soundAccount }
  await new CartPayAddPopPage(app, new NavParams(payment)).weixinPay()
  seen.length = 0
  await walletOf(app).order_Payment({ app_id: '020', orderId: 77 })
  expect([seen[0]].flat()[0]).toEqual(next)
})

it.each([
  [soundAccount, true],
  [undefined, true],
  [{ ...soundAccount, account_state: '冻结' }, false],
])('with the account %j the buyer hears that WeChat is missing: %s', async (account, isWarned) => {
  const { open, toasts } = fakeTill({
    school: { srv_pay_qrcode_account_mgmt_select: account },
    wechat: { isInstalled: async () => false },
  })
  await open(CartPayAddPopPage, { orderInfo: { app_id: '020' }, myAccount: soundAccount })
  expect(toasts.includes('请先安装微信客户端再进行支付!')).toBe(isWarned)
})
