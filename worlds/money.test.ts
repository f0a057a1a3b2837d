// A student pays from the wallet: at a shop, to a teacher or onto the campus card, perhaps the same sum twice.
import { expect } from 'vitest'
import { accountOf } from '../school/bank'
import { walletOf } from '../src/campus/wallet/service'
import { newCapacPay } from '../src/screens/wallet/newCapacPay'
import { PayPaymentPage } from '../src/screens/wallet/PayPaymentPage'
import { means } from './person'
import { having, worlds } from './World'

const orders = 'srv_rear_mall_order_basic'
const isDone = (text: string) => /^(支付|转账|充值)成功/.test(text)

worlds(async (world) => {
  const { dice } = world
  const student = world.phone('S2002')
  student.canPay()
  student.picks = () => ({ pass: '123456' })
  const bills = () => world.rows('bank_trades', { user_number: 'S2002' })

  for (let errands = 1 + dice.upTo(2); errands > 0; errands--) {
    const before = { balance: student.account.balance, bills: bills().length }
    const price = await dice.pick([payAtCounter, transfer, topUpCard])()
    expect(before.balance - student.account.balance, 'what the student has paid').toBeCloseTo(price)
    expect(bills().length - before.bills, 'bills').toBe(1)
    if (dice.chance(0.5)) await world.pass(dice.upTo(20 * 60_000))
  }

  async function payAtCounter(): Promise<number> {
    const sum = dice.pick([6.5, 12])
    const made = () => world.rows(orders, { create_user: 'S2002', pay_method: '现场收费' })
    const before = made().length
    await means(student, {
      what: `to pay ${sum} yuan by the merchant's code`,
      prepare: async () => () => walletOf(student.app).userQrcodePay('M3001', sum),
      stored: () => bills().length,
      isDone,
    })
    // After ten minutes another try counts as a new purchase with a new order, and the old order stays unpaid.
    const paid = made()
      .slice(before)
      .filter(having({ pay_status: '是' }))
    expect(paid).toMatchObject([{ order_amount: sum }])
    return sum
  }

  async function transfer(): Promise<number> {
    const sum = dice.pick([8, 20])
    const { signature } = accountOf(world.school, 'user_number', 'T1005')!
    await means(student, {
      what: `to transfer ${sum} yuan`,
      async prepare() {
        const page = student.on(PayPaymentPage) ?? (await student.open(PayPaymentPage, { signature }))
        return page?.payer.value && (() => Object.assign(page, { monery: String(sum) }).subPayMent())
      },
      stored: () => bills().length,
      isDone,
    })
    return sum
  }

  async function topUpCard(): Promise<number> {
    await means(student, {
      what: 'to put 50 yuan on the campus card',
      async prepare() {
        const page = student.on(newCapacPay) ?? (await student.open(newCapacPay))
        return page && (() => Object.assign(page, { monery: 50 }).subNewCapPay())
      },
      stored: () => bills().length,
      isDone,
    })
    return 50
  }
})
