import { describe, expect, it, onTestFinished, vi } from 'vitest'
import { over } from '../../backend/finding'
import type { Row } from '../../backend/records'
import { goBackFromWaits, refusal, rows, settled } from '../../testing/fakeApp'
import { fakeTill, soundAccount, tradeKeys } from '../../testing/fakeTill'
import type { Decision } from './payment'
import { walletOf } from './service'
import type { PayArg } from './till'

const silence = '提交支付信息异常,请稍候再试。再次支付前请先核对账单'
const madeBefore = expect.stringContaining('的提交已经成功，没有重复提交')
const mayRepeat = expect.stringContaining('可能已经成功。仍要再次提交吗')
const success = { state: 'SUCCESS', resultCode: 'SUCCESS', resultMessage: '支付成功' }

/** What the fake server does with a request: whether it stores it, and its response, if any. */
type Fate = [isStored: boolean, answer?: Row]

interface Play {
  payments?: Fate[]
  orders?: Fate[]
  decisions?: (Decision | undefined)[]
}
const password: Decision = { pass: '123456' }

/**
 * A fake server that stores orders and payments. It treats the first requests as `orders` and `payments` say, and
 * stores and confirms all later ones.
 */
function till({ payments = [], orders = [], decisions = Array(9).fill(password) }: Play, alert?: number[]) {
  const stored: Row[] = []
  const fate = (list: Fate[]): Fate => list.shift() ?? [true, success]
  const topUps: Row[] = []
  const school = { refusesReads: false, losesSearches: false }
  const fake = fakeTill({
    decisions,
    school: {
      srv_rear_mall_order_basic({ data }) {
        const [isStored, answer] = fate(orders)
        const id = stored.length + 1
        if (isStored) stored.push({ ...(data as Row[])[0], id, create_time: new Date().toISOString() })
        return answer && { ...answer, ids: [{ id }] }
      },
      srv_rear_mall_order_basic_select({ queryMethod, condition }) {
        if (school.refusesReads) return refusal()
        if (school.losesSearches && queryMethod === 'select') return undefined
        return queryMethod === 'select'
          ? rows(...stored.toReversed())
          : { ...stored.find(({ id }) => id === condition![0]!.value) }
      },
      srv_pay_qrcode_account_mgmt_select: soundAccount,
      srv_pay_qrcode_trade_key: tradeKeys('K1', 'K2', 'K3'),
      srv_pay_qrcode_trade_record_order({ data }) {
        const [isStored, answer] = fate(payments)
        const { order_id } = (data as Row[])[0]!
        if (isStored) stored.find(({ id }) => id === order_id)!.order_status = '待评价'
        return answer
      },
      srv_user_recharge({ data }) {
        const [isStored, answer] = fate(payments)
        if (isStored) topUps.push(...(data as Row[]))
        return answer
      },
      srv_rear_mall_goods_supply_number: { state: 'SUCCESS' },
    },
    alert,
  })
  return {
    ...fake,
    school,
    stored,
    topUps,
    wallet: walletOf(fake.app),
    statuses: () => stored.map((row) => row.order_status),
  }
}

const lost: Fate = [false]

describe("a payment by a merchant's code", () => {
  it.each<[string, Fate[], unknown[], string]>([
    ['is reported as made if its response was lost but its order is paid', [[true]], ['支付成功'], '待评价'],
    ['is reported as unclear if its response was lost and its order is unpaid', [lost], [silence], '待付款'],
    [
      'is reported as unclear if the response does not say whether money was taken',
      [[false, { state: 'SUCCESS', resultMessage: '处理中' }]],
      [silence],
      '待付款',
    ],
  ])('%s', async (_, payments, told, status) => {
    const { wallet, seen, statuses, written } = till({ payments })
    await wallet.userQrcodePay('M1', 5)
    expect([seen.filter((text) => typeof text === 'string'), statuses()]).toEqual([told, [status]])
    const isPaid = status !== '待付款'
    await settled()
    expect(written('srv_rear_mall_goods_supply_number')).toHaveLength(Number(isPaid))
  })

  it('pays the same order on the next scan if it got no response, and a new order after that', async () => {
    const { wallet, statuses } = till({ payments: [lost] })
    await wallet.userQrcodePay('M1', '5')
    await wallet.userQrcodePay('M1', '5.00')
    expect(statuses()).toEqual(['待评价'])
    await wallet.userQrcodePay('M1', '5')
    expect(statuses()).toEqual(['待评价', '待评价'])
  })

  it.each<[string, Fate[], Decision | undefined]>([
    ['was dismissed', [], undefined],
    ['was refused', [[false, refusal('余额不足')]], password],
  ])('that %s uses the same order on the next scan', async (_, payments, decision) => {
    const { wallet, statuses } = till({ payments, decisions: [decision, password] })
    await wallet.userQrcodePay('M1', 5)
    await wallet.userQrcodePay('M1', 5)
    expect(statuses()).toEqual(['待评价'])
  })

  it('is not repeated if it arrived late, and the user is told', async () => {
    const { app, wallet, seen, stored, statuses, written } = till({ payments: [lost] })
    await wallet.userQrcodePay('M1', 5)
    stored[0]!.order_status = '待评价'
    await app.attempts.resume(
      ({ note }) => !!note?.movement,
      async () => over,
    ) // as the list of orders does
    seen.length = 0
    await wallet.userQrcodePay('M1', 5)
    expect([seen, statuses()]).toEqual([[madeBefore], ['待评价']])
    await settled()
    expect(written('srv_rear_mall_goods_supply_number')).toMatchObject([{ order_id: 1 }])
  })

  it('counts as a new purchase after ten minutes, even if the amount is the same', async () => {
    vi.useFakeTimers({ toFake: ['Date'] })
    onTestFinished(() => void vi.useRealTimers())
    const { wallet, stored, statuses } = till({ payments: [lost] })
    await wallet.userQrcodePay('M1', 5)
    stored[0]!.order_status = '待评价' // the lost payment has arrived after all
    vi.setSystemTime(Date.now() + 11 * 60_000)
    await wallet.userQrcodePay('M1', 5)
    expect(statuses()).toEqual(['待评价', '待评价'])
  })

  it('creates no second order while the status of the first one cannot be read, and tells the user', async () => {
    const { wallet, school, statuses, seen } = till({ payments: [lost] })
    await wallet.userQrcodePay('M1', 5)
    school.refusesReads = true
    await wallet.userQrcodePay('M1', 5)
    expect(seen.at(-1)).toBe('没有收到答复，请稍候再试')
    school.refusesReads = false
    await wallet.userQrcodePay('M1', 5)
    expect(statuses()).toEqual(['待评价'])
  })

  it('pays the same order on the next scan if the order could not be read, and a new order after that', async () => {
    const { wallet, school, statuses } = till({})
    school.refusesReads = true
    await wallet.userQrcodePay('M1', 5)
    expect(statuses()).toEqual(['待付款'])
    school.refusesReads = false
    await wallet.userQrcodePay('M1', 5)
    expect(statuses()).toEqual(['待评价'])
    await wallet.userQrcodePay('M1', 5)
    expect(statuses()).toEqual(['待评价', '待评价'])
  })

  it('finds its order on the next scan if creating it got no response, and pays a new order after that', async () => {
    const { wallet, school, statuses, seen } = till({ orders: [[true]] }, [0, 0])
    school.refusesReads = true
    await wallet.userQrcodePay('M1', 5)
    school.refusesReads = false
    seen.length = 0
    await wallet.userQrcodePay('M1', 5)
    expect(seen.filter((text) => typeof text === 'string')).toEqual(['支付成功'])
    await wallet.userQrcodePay('M1', 5)
    expect(statuses()).toEqual(['待评价', '待评价'])
  })

  it('creates a new order if the search for a lost one gets no response', async () => {
    const { wallet, school, statuses } = till({ orders: [lost] })
    school.losesSearches = true
    await wallet.userQrcodePay('M1', 5)
    await wallet.userQrcodePay('M1', 5)
    expect(statuses()).toEqual(['待评价'])
  })

  it('uses a new order if the earlier one was closed', async () => {
    const { wallet, stored, statuses } = till({ payments: [lost] })
    await wallet.userQrcodePay('M1', 5)
    stored[0]!.order_status = '关闭'
    await wallet.userQrcodePay('M1', 5)
    expect(statuses()).toEqual(['关闭', '待评价'])
  })

  it.each<[string, Fate[], number]>([
    ['pays its order if that was stored without a response', [[true]], 1],
    ['creates its order on the next scan if the first request never arrived', [lost], 1],
  ])('%s', async (_, orders, count) => {
    const { wallet, statuses } = till({ orders })
    await wallet.userQrcodePay('M1', 5)
    if (!statuses().length) await wallet.userQrcodePay('M1', 5)
    expect(statuses()).toEqual(Array(count).fill('待评价'))
  })

  it('can be cancelled while its order is created or searched for, and a later scan pays that order', async () => {
    const { app, wallet, statuses, seen } = till({})
    const { whileLoading } = app.stage
    goBackFromWaits(app.stage)
    for (const told of [['已取消支付'], ['已取消支付', '已取消支付']]) {
      await wallet.userQrcodePay('M1', 5)
      await settled()
      expect([seen, statuses()]).toEqual([told, ['待付款']])
    }
    app.stage.whileLoading = whileLoading
    await wallet.userQrcodePay('M1', 5)
    expect(statuses()).toEqual(['待评价'])
  })

  it('can be cancelled while an earlier order is being read, and no other message follows', async () => {
    const { app, wallet, seen } = till({ payments: [lost] })
    await wallet.userQrcodePay('M1', 5)
    seen.length = 0
    goBackFromWaits(app.stage)
    await wallet.userQrcodePay('M1', 5)
    await settled()
    expect(seen).toEqual(['已取消支付'])
  })
})

describe('a top-up without a response', () => {
  const topUp: PayArg = { app_id: 'ele_meter', meterNo: 'E1', order_amount: 50 }

  it.each([
    [0, 1, undefined],
    [1, 2, { state: 'SUCCESS' }], // "SUCCESS" without a `resultCode` doesn't say that money was taken
  ])('is repeated only if the user confirms it (button %i)', async (button, times, answer) => {
    const { wallet, seen, topUps } = till({ payments: [[true, answer]] }, [0, button])
    const ended: Row[] = []
    await wallet.order_Payment(topUp, (result) => ended.push(result))
    seen.length = 0
    await wallet.order_Payment(topUp, (result) => ended.push(result))
    expect([seen[0], topUps.length]).toEqual([mayRepeat, times])
    expect(ended).toMatchObject([{ isUnanswered: true }, times > 1 ? success : topUp])
  })

  it('does not prevent a top-up of another amount', async () => {
    const { wallet, topUps } = till({ payments: [lost] }, [0])
    await wallet.order_Payment(topUp)
    await wallet.order_Payment({ ...topUp, order_amount: 20 })
    expect(topUps).toHaveLength(1)
  })
})
