import { expect, it, vi } from 'vitest'
import type { Row } from '../../backend/records'
import { fakeTill, soundAccount } from '../../testing/fakeTill'
import { NavParams } from '../../ui/Screen'
import { PayPaymentPage } from './PayPaymentPage'

const payee = { ...soundAccount, uid: 'M1', signature: 'sigB', account_name: '陈师傅' }

async function transfer(typed: string, answers: Row[], secrets: string[] = []) {
  const till = fakeTill({
    secrets,
    school: {
      srv_pay_qrcode_account_mgmt_select: ({ condition }) =>
        condition?.[0]?.value === 'sigB' ? payee : soundAccount,
      srv_rear_order_info_basic: { state: 'SUCCESS' },
      srv_pay_qrcode_trade_record: () => answers.shift()!,
    },
  })
  const screen = new PayPaymentPage(till.app, new NavParams({ signature: 'sigB' }))
  screen.close = vi.fn(async () => {})
  await screen.ionViewDidLoad()
  screen.monery = typed
  await screen.subPayMent()

  return {
    orders: till.rows('srv_rear_order_info_basic'),
    trades: till.rows('srv_pay_qrcode_trade_record'),
    isClosed: vi.mocked(screen.close).mock.calls.length > 0,
    read: till.read.slice(1), // after "订单提交成功,进行支付!"
  }
}

const paid = { state: 'SUCCESS', resultCode: 0, resultMessage: '支付成功' }

it('pays exactly the amount that was checked, and then calls the order paid', async () => {
  const { orders, trades, isClosed } = await transfer('$1,000.126', [paid])
  expect(orders).toMatchObject([
    { order_status: '待付款', total_amount: '1000.13', order_amount: '1000.13', merchant_no: 'M1' },
    { order_status: '已付款' },
  ])
  expect(trades).toMatchObject([{ trade_amount: '1000.13', order_no: orders[0]!.order_no, pay_password: '' }])
  expect(isClosed).toBe(true)
})

it('asks for the password when the server wants it, for the same order', async () => {
  const answers = [{ state: 'SUCCESS', resultCode: '11', resultMessage: '请输入支付密码' }, paid]
  const { trades, isClosed } = await transfer('5', answers, ['123456'])
  expect(trades.map((row) => row.pay_password)).toEqual(['', '123456'])
  expect(new Set(trades.map((row) => row.order_no)).size).toBe(1)
  expect(isClosed).toBe(true)
})

it.each([
  [{ state: 'SUCCESS', resultCode: '', resultMessage: '处理中' }, ['处理中']],
  [{ state: 'FAILURE', resultCode: 0, resultMessage: '余额不足' }, ['余额不足']],
  [{ state: 'SUCCESS', resultCode: 10 }, []], // the question for the password was cancelled
  [{}, ['支付提交异常,请稍候在试!再次支付前请先核对账单']],
])('%o pays nothing', async (answer, texts) => {
  const { orders, read, isClosed } = await transfer('5', [answer])
  expect([orders.length, read, isClosed]).toEqual([1, texts, false])
})
