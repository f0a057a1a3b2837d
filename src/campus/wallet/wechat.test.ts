import { expect, it, vi } from 'vitest'
import { fakeTill } from '../../testing/fakeTill'
import { paid, unpaid } from './till'
import { payByWechat, wxPayAccount, type WechatOrder } from './wechat'

it.each(['PAY_APPID#wx1;PAY_KEY#k#2;OTHER#3', '<p>PAY_APPID#wx1;</p>\n<p>PAY_KEY#k;OTHER#3</p>'])(
  'reads the WeChat account from %j',
  (pay_arg) => expect(wxPayAccount(pay_arg)).toEqual({ appId: 'wx1', payKey: 'k' }),
)

const order: WechatOrder = {
  type: 'o2o',
  order_no: 'O77',
  fen: 1250,
  body: 'o2o微信支付(unum:T1)',
  notice: 'srv_notice',
  refused: ({ return_msg }) => return_msg || '缴费下单失败!',
  failed: '缴费失败!',
}
const prepared = { result_code: 'SUCCESS', mch_id: 'm', prepay_id: 'p', nonce_str: 'n', sign: 's' }

async function pay(unifiedorder: object, srv_notice: object, isWanted = true, isPaid = true) {
  const sendPaymentRequest = vi.fn(async () => {
    if (!isPaid) throw new Error('用户取消支付')
  })
  const till = fakeTill({ school: { unifiedorder, srv_notice }, wechat: { sendPaymentRequest } })
  const result = await payByWechat(till.app, { appId: 'wx1', payKey: 'k' }, order, () => isWanted)
  return { ...till, result, handedOver: sendPaymentRequest.mock.calls.length }
}

it('opens WeChat with the prepared order after notifying the school', async () => {
  const { result, sent, handedOver } = await pay(prepared, { resultCode: 'SUCCESS' })
  expect([result, handedOver]).toEqual([paid, 1])
  const { searchParams } = new URL(sent[0]!.address)
  expect([searchParams.get('total_fee'), searchParams.get('body')]).toEqual(['1250', order.body])
  expect(sent[1]!.body.data).toMatchObject([
    { tx_no: 'O77', charge_amount: '1250', trade_sn: 'p', sign: 's' },
  ])
})

it.each([
  [{ return_code: 'SUCCESS', result_code: 'FAIL', return_msg: '订单已支付' }, {}, true, 0, ['订单已支付']],
  [prepared, { resultCode: 'FAILURE', resultMessage: '订单不存在' }, true, 0, ['订单不存在']],
  [prepared, { resultCode: 'SUCCESS' }, false, 0, []], // the user left meanwhile
  [prepared, { resultCode: 'SUCCESS' }, true, 1, ['缴费失败!']],
])('reports no payment after the answers %o, %o', async (unifiedorder, notice, isWanted, times, texts) => {
  const { result, handedOver, toasts } = await pay(unifiedorder, notice, isWanted, false)
  expect([result, handedOver, toasts]).toEqual([unpaid, times, texts])
})

it('creates no order if WeChat is not installed', async () => {
  const till = fakeTill({ wechat: { isInstalled: async () => false } })
  expect(await payByWechat(till.app, { appId: 'wx1', payKey: 'k' }, order, () => true)).toBe(unpaid)
  expect([till.sent, till.toasts]).toEqual([[], ['请先安装微信客户端再进行支付!']])
})
