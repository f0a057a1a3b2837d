import { expect, it } from 'vitest'
import { fakeTill, soundAccount, tradeKeys } from '../../testing/fakeTill'
import { NavParams } from '../../ui/screen/Screen'
import { CartPayAddPopPage } from './CartPayAddPopPage'

it.each([
  ['shop', { order_code: 'O77' }, 77],
  ['canteen', { order_code: 'C9', order_no: 'C9', isMeal: true }, 'C9'],
])('the WeChat notice of a %s order names it as the wallet does', async (_, order, order_id) => {
  const { app, written } = fakeTill({
    school: {
      srv_fin_net_pay_account_select: { pay_arg: 'PAY_APPID#wx1;PAY_KEY#k' },
      unifiedorder: { result_code: 'SUCCESS', prepay_id: 'p1' },
      srv_pay_qrcode_trade_key: tradeKeys('K1'),
      srv_wechat_o2o_Trade_service: { resultCode: 'SUCCESS' },
    },
  })
  const orderInfo = { app_id: '020', id: 77, order_amount: 18, ...order }
  await new CartPayAddPopPage(app, new NavParams({ orderInfo, myAccount: soundAccount })).weixinPay()
  expect(written('srv_wechat_o2o_Trade_service')).toMatchObject([{ order_id }])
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
