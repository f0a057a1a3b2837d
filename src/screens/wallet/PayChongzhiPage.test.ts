import { expect, it, vi } from 'vitest'
import { hold, settled } from '../../testing/fakeApp'
import { fakeTill } from '../../testing/fakeTill'
import { PayChongzhiPage } from './PayChongzhiPage'

const school = {
  srv_fin_net_pay_account_select: { pay_arg: 'PAY_APPID#wx1;PAY_KEY#k' },
  unifiedorder: { result_code: 'SUCCESS', prepay_id: 'p1' },
  Srv_wechat_recharge_service: { resultCode: 'SUCCESS' },
}

it.each<[string, () => Promise<'unknown' | void>, unknown[]]>([
  ['reloads the balance after a WeChat payment', async () => {}, ['balance', '充值成功!', 'closed']],
  [
    'reloads the balance and warns the user if WeChat returns no result',
    async () => 'unknown',
    ['没有收到答复，再次充值前请先核对账单', 'balance'],
  ],
  [
    'does not reload the balance after a cancelled WeChat payment',
    () => Promise.reject(new Error('cancelled')),
    ['充值失败!'],
  ],
])('%s', async (_, sendPaymentRequest, told) => {
  const { app, open, seen } = fakeTill({ school, wechat: { sendPaymentRequest } })
  app.events.subscribe('to_update_balance', () => void seen.push('balance'))
  const screen = await open(PayChongzhiPage)
  await screen.serSbuOrder()
  expect(seen).toEqual(told)
})

it('allows the same top-up again if the user left before WeChat answered', async () => {
  const { open, toasts } = fakeTill({ school, wechat: { sendPaymentRequest: async () => screen.end() } })
  let screen = await open(PayChongzhiPage)
  await screen.serSbuOrder()
  screen = await open(PayChongzhiPage)
  await screen.serSbuOrder()
  expect(toasts).toEqual(['充值成功!', '充值成功!'])
})

it('if the user leaves before the order is created, the next top-up opens WeChat, and only once', async () => {
  const orders = [hold, school.unifiedorder]
  const sendPaymentRequest = vi.fn(async () => {})
  const till = fakeTill({
    school: { ...school, unifiedorder: () => orders.shift() },
    wechat: { sendPaymentRequest },
  })
  const left = await till.open(PayChongzhiPage)
  void left.serSbuOrder()
  await settled()
  await left.close()
  await (await till.open(PayChongzhiPage)).serSbuOrder()
  await till.held[0]!.release(school.unifiedorder)
  expect([till.toasts, sendPaymentRequest.mock.calls.length]).toEqual([['充值成功!'], 1])
})
