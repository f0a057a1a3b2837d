import { beforeEach, expect, it, vi } from 'vitest'
import type { Row } from '../../backend/records'
import { fakeTill, soundAccount } from '../../testing/fakeTill'
import { NavParams } from '../../ui/screen/Screen'
import { PayPaymentPage } from './PayPaymentPage'

const payee = { ...soundAccount, uid: 'M1', signature: 'sigB', account_name: '陈师傅' }

const orderService = 'srv_rear_order_info_basic'
beforeEach(() => void vi.useFakeTimers())

/** A wallet whose trades get these answers. Each transfer is made on a screen of its own. */
function wallet(answers: Row[], secrets: string[] = [], updates: Row[] = []) {
  const till = fakeTill({
    secrets,
    school: {
      srv_pay_qrcode_account_mgmt_select: ({ condition }) =>
        condition?.[0]?.colName === 'signature' ? { ...payee, signature: condition[0].value } : soundAccount,
      [orderService]: ({ interfaceName }) =>
        (interfaceName === 'update' && updates.shift()) || { state: 'SUCCESS' },
      srv_pay_qrcode_trade_record: () => answers.shift()!,
    },
  })
  async function transfer(typed: string, signature = 'sigB') {
    const screen = new PayPaymentPage(till.app, new NavParams({ signature }))
    screen.close = vi.fn(async () => screen.end())
    await screen.ionViewDidLoad()
    screen.monery = typed
    await screen.subPayMent()
    await vi.advanceTimersByTimeAsync(1000) // order numbers differ by their second

    return {
      orders: till.written(orderService),
      trades: till.written('srv_pay_qrcode_trade_record'),
      isClosed: vi.mocked(screen.close).mock.calls.length > 0,
      toasts: till.toasts.slice(1), // after "订单提交成功,进行支付!"
    }
  }
  return { ...till, transfer }
}

const unclear = '支付提交异常,请稍候在试!再次支付前请先核对账单'
const paid = { state: 'SUCCESS', resultCode: 0, resultMessage: '支付成功' }

it('pays exactly the amount that was checked, and then calls the order paid', async () => {
  const { orders, trades, isClosed } = await wallet([paid]).transfer('$1,000.126')
  expect(orders).toMatchObject([
    { order_status: '待付款', total_amount: '1000.13', order_amount: '1000.13', merchant_no: 'M1' },
    { order_status: '已付款' },
  ])
  expect(trades).toMatchObject([{ trade_amount: '1000.13', order_no: orders[0]!.order_no, pay_password: '' }])
  expect(isClosed).toBe(true)
})

it('asks for the password when the server wants it, for the same order', async () => {
  const answers = [{ state: 'SUCCESS', resultCode: '11', resultMessage: '请输入支付密码' }, paid]
  const { trades, isClosed } = await wallet(answers, ['123456']).transfer('5')
  expect(trades.map((row) => row.pay_password)).toEqual(['', '123456'])
  expect(new Set(trades.map((row) => row.order_no)).size).toBe(1)
  expect(isClosed).toBe(true)
})

it.each([
  [{ state: 'SUCCESS', resultCode: '', resultMessage: '处理中' }, [unclear]],
  [{ state: 'SUCCESS', resultCode: 'SUCCESS' }, [unclear]],
  [{ state: 'SUCCESS', resultCode: 7 }, ['支付失败']],
  [{ state: 'FAILURE', resultCode: 0, resultMessage: '余额不足' }, ['余额不足']],
  [{ state: 'SUCCESS', resultCode: 10 }, []], // the question for the password was cancelled
  [{}, [unclear]],
])('%o pays nothing', async (answer, texts) => {
  const { orders, toasts, isClosed } = await wallet([answer]).transfer('5')
  expect([orders.length, toasts, isClosed]).toEqual([1, texts, false])
})

type Wallet = ReturnType<typeof wallet>
const minutes = (number: number) => vi.advanceTimersByTimeAsync(number * 60_000)
const again = ({ transfer }: Wallet) => transfer('5.00')
const twice = (wallet: Wallet) => again(wallet).then(() => again(wallet))

it.each<[string, boolean, Row[], (wallet: Wallet) => Promise<unknown>]>([
  ['the same one after nine minutes', true, [], (wallet) => minutes(9).then(() => again(wallet))],
  ['the same one after eleven minutes', false, [], (wallet) => minutes(11).then(() => again(wallet))],
  ['another amount', false, [], ({ transfer }) => transfer('6')],
  ['another payee', false, [], ({ transfer }) => transfer('5', 'sigC')],
  [
    "another user's",
    false,
    [],
    (wallet) => wallet.app.stored.set('user_number', 'T2').then(() => again(wallet)),
  ],
  ['a third try after a cancelled password', true, [{ state: 'SUCCESS', resultCode: 11 }], twice],
  ['a new one after a clear answer', false, [paid], twice],
])('after an unclear transfer, %s reuses its order: %s', async (_, isReused, between, goOn) => {
  const played = wallet([{ state: 'SUCCESS', resultCode: '' }, ...between, paid])
  await played.transfer('5')
  await goOn(played)
  const numbers = played.written('srv_pay_qrcode_trade_record').map(({ order_no }) => order_no)
  expect(numbers).toHaveLength(2 + between.length)
  expect(numbers.at(-1) === numbers[0]).toBe(isReused)
})

it.each([
  [2, 3],
  [99, 5],
])(
  'with %i lost updates, a paid order is marked %i times, after the screen has closed',
  async (lost, sent) => {
    const { transfer, written } = wallet([paid], [], Array(lost).fill({}))
    expect((await transfer('5')).isClosed).toBe(true)
    await minutes(10)
    expect(written(orderService).filter((row) => row.order_status === '已付款')).toHaveLength(sent)
  },
)
