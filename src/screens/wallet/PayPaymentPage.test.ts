import { beforeEach, expect, it, vi } from 'vitest'
import type { Row } from '../../backend/records'
import { refusal, rows, settled } from '../../testing/fakeApp'
import { fakeTill, soundAccount } from '../../testing/fakeTill'
import { NavParams } from '../../ui/screen/Screen'
import { PayPaymentPage } from './PayPaymentPage'

const payee = { ...soundAccount, uid: 'M1', signature: 'sigB', account_name: '陈师傅' }

const orderService = 'srv_rear_order_info_basic'
beforeEach(() => void vi.useFakeTimers())

/** The response to a payment, and whether the server books it. By default, it does so if the response says so. */
type Trade = [answer: Row | undefined, isBooked?: boolean]

/** A fake server with orders and bills. Each call of `transfer` opens a new screen. */
function wallet(trades: Trade[], { secrets = [] as string[], lostUpdates = 0, hasBills = true } = {}) {
  const stored: Row[] = []
  const booked: Row[] = []
  const school: { refusal?: Row; added?: Row; bills?: Row } = {}
  const till = fakeTill({
    secrets,
    school: {
      srv_pay_qrcode_account_mgmt_select: ({ condition }) =>
        condition?.[0]?.colName === 'signature' ? { ...payee, signature: condition[0].value } : soundAccount,
      [orderService]: ({ interfaceName, condition, data }) => {
        const [row] = data as [Row]
        if (interfaceName === 'add') {
          stored.push({ ...row })
          return school.added ?? { state: 'SUCCESS' }
        } else if (lostUpdates-- > 0) return {}
        else
          Object.assign(
            stored.find(({ order_no }) => order_no === condition![0]!.value)!,
            row,
          )
        return { state: 'SUCCESS' }
      },
      [`${orderService}_select`]: ({ condition }) =>
        school.refusal ?? stored.find(({ order_no }) => order_no === condition![0]!.value) ?? {},
      srv_pay_qrcode_trade_record: ({ data }) => {
        const [answer, isBooked = answer?.resultCode === 0] = trades.shift()!
        if (isBooked) booked.push(...(data as Row[]))
        return answer
      },
      srv_pay_qrcode_trade_record_app_select: ({ condition }) =>
        school.bills ??
        (hasBills
          ? rows(...booked.filter(({ order_no }) => order_no === condition!.at(-1)!.value))
          : refusal()),
    },
  })
  async function transfer(typed: string, remark = '') {
    const screen = new PayPaymentPage(till.app, new NavParams({ signature: 'sigB' }))
    screen.close = vi.fn(async () => screen.end())
    screen.begin()
    await settled()
    Object.assign(screen, { monery: typed, remark })
    till.seen.length = 0
    await screen.subPayMent()
    return {
      told: till.seen.slice(1).filter((text) => text !== '订单提交成功,进行支付!'), // without the question
      isClosed: vi.mocked(screen.close).mock.calls.length > 0,
    }
  }
  return {
    ...till,
    transfer,
    school,
    booked,
    tried: () => till.written('srv_pay_qrcode_trade_record'),
    statuses: () => stored.map(({ order_status }) => order_status),
  }
}

const silence = '支付提交异常,请稍候在试!再次支付前请先核对账单'
const paid = { state: 'SUCCESS', resultCode: 0, resultMessage: '支付成功' }
const wantsPassword = { state: 'SUCCESS', resultCode: '11', resultMessage: '请输入支付密码' }

it('pays exactly the amount that was checked, and then marks the order as paid', async () => {
  const { transfer, written, tried } = wallet([[paid]])
  expect(await transfer('$1,000.126')).toEqual({ told: ['支付成功'], isClosed: true })
  const orders = written(orderService)
  expect(orders).toMatchObject([
    { order_status: '待付款', total_amount: '1000.13', order_amount: '1000.13', merchant_no: 'M1' },
    { order_status: '已付款' },
  ])
  expect(tried()).toMatchObject([
    { trade_amount: '1000.13', order_no: orders[0]!.order_no, pay_password: '' },
  ])
})

it('does not say that the payee has no account if the account could not be read', async () => {
  const answers = [undefined, payee, soundAccount]
  const { open, seen } = fakeTill({ school: { srv_pay_qrcode_account_mgmt_select: () => answers.shift() } })
  const screen = await open(PayPaymentPage, { signature: 'sigB' })
  expect([seen, screen.payer.status]).toEqual([[], 'catch'])
  await screen.payer.retry()
  expect([screen.payee.value?.uid, screen.payer.value?.uid]).toEqual(['M1', 'T1'])
})

it('asks for the password if the server wants it, and then pays the same order', async () => {
  const { transfer, tried, statuses } = wallet([[wantsPassword], [paid]], { secrets: ['123456'] })
  expect((await transfer('5')).isClosed).toBe(true)
  expect(tried().map((row) => row.pay_password)).toEqual(['', '123456'])
  expect(statuses()).toEqual(['已付款'])
})

it.each<[Row | undefined, string, string]>([
  [undefined, silence, '待付款'],
  [{}, silence, '待付款'],
  [{ state: 'SUCCESS', resultCode: '', resultMessage: '处理中' }, silence, '待付款'],
  [{ state: 'SUCCESS', resultCode: 'SUCCESS' }, silence, '待付款'],
  // The order of a failed transfer is closed, so that the user can't pay it by mistake.
  [{ state: 'SUCCESS', resultCode: 7 }, '支付失败', '关闭'],
  [{ state: 'FAILURE', resultCode: 0, resultMessage: '余额不足' }, '余额不足', '关闭'],
  [wantsPassword, '提示信息', '关闭'], // the user cancelled the password dialog
])('the response %o does not count as a payment', async (answer, told, status) => {
  const { transfer, statuses } = wallet([[answer, false]])
  expect(await transfer('5')).toEqual({ told: [told], isClosed: false })
  expect(statuses()).toEqual([status])
})

it('finds a transfer in the bills if its response got lost', async () => {
  const { transfer, statuses } = wallet([[undefined, true]])
  expect(await transfer('5')).toEqual({ told: ['支付成功'], isClosed: true })
  expect(statuses()).toEqual(['已付款'])
})

const lost: Trade = [undefined]
const refused: Trade = [refusal('订单已支付')]

it('counts a transfer as made if the browser has sent it twice, and only the second response arrives', async () => {
  const { transfer, statuses } = wallet([[refusal('订单已支付'), true]])
  expect(await transfer('5')).toEqual({ told: ['订单已支付'], isClosed: true })
  expect(statuses()).toEqual(['已付款'])
})

it('reports a transfer that was booked late, and makes a new one only after that', async () => {
  const { transfer, booked, statuses, tried } = wallet([lost, [paid]])
  await transfer('5')
  booked.push(...tried())
  const { told, isClosed } = await transfer('5.00')
  expect([told, isClosed]).toEqual([[expect.stringContaining('的提交已经成功，没有重复提交')], true])
  expect([tried().length, statuses()]).toEqual([1, ['已付款']])
  await transfer('5')
  expect([tried().length, statuses()]).toEqual([2, ['已付款', '已付款']])
})

it('makes a second transfer with a different remark after the user has confirmed it', async () => {
  const { transfer, booked, statuses, tried } = wallet([lost, [paid]])
  await transfer('5', '早餐')
  booked.push(...tried())
  const { told } = await transfer('5', '午餐')
  expect(told).toEqual([expect.stringContaining('内容可能与这次不同。仍要再次提交吗'), '支付成功'])
  expect(tried().map(({ remark }) => remark)).toEqual(['早餐', '午餐'])
  expect(statuses()).toEqual(['已付款', '已付款'])
})

it.each<[string, Trade[], string[], string[], boolean?]>([
  ['the same amount pays the same order', [lost, [paid]], ['5', '5.00'], ['已付款']],
  ['another amount creates a new order', [lost, [paid]], ['5', '6'], ['待付款', '已付款']],
  [
    'cancelling the retry closes the order',
    [lost, [wantsPassword], [paid]],
    ['5', '5', '5'],
    ['关闭', '已付款'],
  ],
  ['a refused retry closes the order', [lost, refused], ['5', '5'], ['关闭']],
  [
    'a refused retry keeps the order if the bills cannot be read',
    [lost, refused, [paid]],
    ['5', '5', '5'],
    ['已付款'],
    false,
  ],
])('after a transfer without a response, %s', async (_, trades, amounts, expected, hasBills) => {
  const { transfer, statuses } = wallet(trades, { hasBills })
  for (const amount of amounts) await transfer(amount)
  expect(statuses()).toEqual(expected)
})

it.each<Row>([refusal(), { code: 500, msg: '系统繁忙' }])(
  'makes no second transfer while %j is the answer to a read of the first order',
  async (answer) => {
    const { transfer, school, statuses } = wallet([lost, [paid]])
    await transfer('5')
    school.refusal = answer
    expect((await transfer('5')).told).toEqual(['没有收到答复，请稍候再试'])
    school.refusal = undefined
    await transfer('5')
    expect(statuses()).toEqual(['已付款'])
  },
)

const busy = { code: 500, msg: '系统繁忙', data: [] } // from a gateway

it('makes no second transfer after a gateway has answered the read of the bills', async () => {
  const { transfer, school, booked } = wallet([[refusal('订单已支付'), true], [paid]])
  school.bills = busy
  await transfer('5')
  school.bills = undefined
  await transfer('5')
  expect(booked).toHaveLength(1)
})

it('pays the order that the school has stored, even if a gateway has answered in its place', async () => {
  const { transfer, school, statuses } = wallet([[paid], [paid]])
  school.added = busy
  if (!(await transfer('5')).isClosed) await transfer('5')
  expect(statuses()).toEqual(['已付款'])
})

it.each([
  [2, 3],
  [99, 5],
])(
  'if %i updates get lost, sends "paid" for the order %i times, even after the screen was closed',
  async (lostUpdates, sent) => {
    const { transfer, written } = wallet([[paid]], { lostUpdates })
    expect((await transfer('5')).isClosed).toBe(true)
    await vi.advanceTimersByTimeAsync(600_000)
    expect(written(orderService).filter((row) => row.order_status === '已付款')).toHaveLength(sent)
  },
)
