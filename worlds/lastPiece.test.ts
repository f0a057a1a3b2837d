// A race condition: two users order the last umbrella at the same moment. One gets it, and the other pays nothing.
import { expect } from 'vitest'
import type { Row } from '../src/backend/records'
import { cartPayAdd } from '../src/screens/checkout/cartPayAdd'
import { GoodsDetail } from '../src/screens/shop/GoodsDetail'
import { reads } from './person'
import type { Phone } from './Phone'
import { worlds } from './World'

const umbrella = { goods_code: 'G0006' }

worlds(async (world) => {
  const rivals = ['T1002', 'S2002'].map((number) => world.phone(number)) // both have an address
  const goods = () => world.row('srv_rear_mall_goods_info', umbrella)
  const codes = new Set(
    world.rows('srv_rear_mall_order_details', umbrella).map(({ order_code }) => order_code),
  )
  goods().supply_number = 1
  for (const phone of rivals) {
    phone.canPay()
    phone.picks = () => ({ pass: '123456' })
  }
  const ordersOf = ({ user: { user_number } }: Phone) =>
    world
      .rows('srv_rear_mall_order_details', umbrella)
      .filter(({ order_code, create_user }) => create_user === user_number && !codes.has(order_code))
      .map(({ order_code }) => world.row('srv_rear_mall_order_basic', { order_code }))
  const isPaid = ({ pay_status }: Row) => pay_status === '是'
  const paid = () => rivals.flatMap(ordersOf).filter(isPaid)

  for (let tries = 0; !paid().length; tries++) {
    expect(tries, 'tries to get it').toBeLessThan(10)
    world.isNetworkBad = tries < 5
    const taps: (() => unknown)[] = []
    for (const phone of rivals) {
      const tap = await prepare(phone)
      if (tap) taps.push(tap)
    }
    await world.until(Promise.all(taps.map((tap) => tap())))
    await world.calm()
  }
  world.isNetworkBad = false
  await world.pass(60_000) // until all pending requests have timed out
  for (const phone of rivals) {
    const { rows } = (await reads(phone, 'orderBasicList')).list! // also sends lost stock changes
    const [order] = ordersOf(phone).filter(isPaid)
    const isTold = phone.told.some((text) => text.startsWith('支付成功'))
    expect(!!order || !isTold, `${phone.user.user_disp} has the umbrella, if the app said so`).toBe(true)
    expect(5000 - phone.account.balance).toBeCloseTo(Number(order?.order_amount ?? 0))
    if (order) expect(rows.map(({ order_code }) => order_code)).toContain(order.order_code)
  }
  expect(paid()).toHaveLength(1)
  expect(goods().supply_number).toBe(0)

  async function prepare(phone: Phone) {
    await phone.leave()
    const list = await reads(phone, 'orderBasicList')
    const codes = ordersOf(phone).map(({ order_code }) => order_code)
    const order = list.list!.rows.find(({ order_code }) => codes.includes(order_code))
    if (order) return phone.button(list, 'payItem', order)
    const detail = await phone.open(GoodsDetail, umbrella)
    await phone.does(() => detail.rightgo())
    const checkout = phone.on(cartPayAdd)
    return checkout?.groups.isKnown ? () => checkout.settlement() : undefined
  }
})
