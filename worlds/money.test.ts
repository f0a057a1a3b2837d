// A student pays from her wallet: for goods, to a teacher, and onto her campus card; also the same sum again.
import { expect } from 'vitest'
import { accountOf } from '../school/bank'
import type { Row } from '../src/backend/records'
import { cartPayAdd } from '../src/screens/checkout/cartPayAdd'
import { GoodsDetail } from '../src/screens/shop/GoodsDetail'
import { newCapacPay } from '../src/screens/wallet/newCapacPay'
import { PayPaymentPage } from '../src/screens/wallet/PayPaymentPage'
import { means, reads } from './person'
import { worlds } from './World'

const orders = 'srv_rear_mall_order_basic'
/** Before that, an order succeeds. */
const isDone = (text: string) => /^(支付|转账|充值)成功/.test(text)

worlds(async (world) => {
  const { dice } = world
  const student = world.phone('S2002')
  student.canPay()
  student.picks = () => ({ pass: '123456' })
  const bills = () => world.rows('bank_trades', { user_number: 'S2002' })

  for (let errands = 1 + dice.upTo(2); errands > 0; errands--) {
    const before = { balance: student.account.balance, bills: bills().length }
    const price = await dice.pick([buy, transfer, topUpCard])()
    expect(before.balance - student.account.balance, 'what it took').toBeCloseTo(price)
    expect(bills().length - before.bills, 'bills').toBe(1)
    if (dice.chance(0.5)) await world.pass(dice.upTo(20 * 60_000))
  }

  async function buy(): Promise<number> {
    const goods_code = dice.pick(['G0002', 'G0003', 'G0004', 'G0010'])
    const known = world.rows(orders).map(({ order_code }) => order_code)
    const isNew = ({ create_user, order_code }: Row) => create_user === 'S2002' && !known.includes(order_code)
    const isPaid = (order: Row) => isNew(order) && !['待付款', '关闭'].includes(order.order_status)
    await means(student, {
      what: `to buy ${goods_code}`,
      async prepare() {
        // What was ordered before waits for its payment.
        const list = await reads(student, 'orderBasicList')
        const order = list.list!.rows.find(isNew)
        if (order) return student.button(list, 'payItem', order)
        const detail = await student.open(GoodsDetail, { goods_code })
        await student.does(() => detail.rightgo())
        const checkout = student.on(cartPayAdd)
        return checkout?.groups.isKnown ? () => checkout.settlement() : undefined
      },
      sees: async () => (await reads(student, 'orderBasicList')).list!.rows.filter(isPaid).length,
      stored: () => world.rows(orders).filter(isPaid).length,
      isDone,
    })
    const made = world.rows(orders).filter(isNew)
    expect(made).toHaveLength(1)
    return Number(made[0]!.order_amount)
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
      what: 'to put 50 yuan on her card',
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
