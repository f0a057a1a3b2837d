// A guest orders a meal from the cart or directly, pays, and fetches and rates it or asks for a refund. The cook uses
// another phone, and may close the order while the guest is paying for it.
import { expect } from 'vitest'
import type { Row } from '../src/backend/records'
import type { DeclaredScreen } from '../src/runtime'
import { DishesDetailClient } from '../src/screens/canteen/DishDetail'
import { PopoverDemo } from '../src/screens/canteen/PopoverDemo'
import { AppraisePage } from '../src/screens/meals/AppraisePage'
import { updateToParent } from '../src/screens/meals/ticks'
import { means, reads } from './person'
import type { Phone } from './Phone'
import { worlds } from './World'

const [orders, cart] = ['srv_rear_order_info_basic', 'srv_rear_order_cart_info'] as const

worlds(async (world) => {
  const { dice } = world
  const guest = world.phone('S2002')
  const cook = world.phone('M3001')
  guest.canPay()
  const own = (table: string, columns?: Row) => world.rows(table, { create_user: 'S2002', ...columns })
  const isOpen = ({ order_status }: Row) => order_status !== '关闭'
  const isPaid = ({ order_status }: Row) => !['待付款', '关闭'].includes(order_status)
  const dishes = ['CY0001', 'CY0002', 'CY0005'].map((dish_no) =>
    world.row('srv_rear_order_merchant_dishes', { dish_no }),
  )

  for (let meals = 1 + dice.upTo(1); meals > 0; meals--) {
    const isAtOnce = dice.chance(0.5)
    if (!isAtOnce)
      for (let lines = 1 + dice.upTo(2); lines > 0; lines--)
        await addToCart(dice.pick(dishes), 1 + dice.upTo(1))
    const order = await (isAtOnce ? buy(dice.pick(dishes)) : buy())
    await cookMeal(order)
    if (dice.chance(0.3) || !(await giveBack(order))) {
      await fetchMeal(order)
      await appraise(order)
    }
    await world.pass(dice.upTo(dice.chance(0.5) ? 60_000 : 20 * 60_000))
  }

  async function addToCart({ id, dish_no, dish_name }: Row, dish_number: number) {
    const isIt = (line: Row) => line.dish_no === dish_no && Number(line.dish_number) === dish_number
    guest.picks = async (sheet) => {
      if (sheet instanceof PopoverDemo) await Object.assign(sheet, { number: dish_number }).addcart(true)
    }
    await means(guest, {
      what: `${dish_number} ${dish_name} in the cart`,
      async prepare() {
        const screen = guest.on(DishesDetailClient) ?? (await guest.open(DishesDetailClient, { id }))
        return screen.dish.value?.dish_no ? () => screen.presentPopover() : undefined
      },
      sees: async () =>
        (await reads(guest, 'shoppingCartList')).list!.rows.flatMap(({ subCh }) => subCh).filter(isIt).length,
      stored: () => own(cart).filter(isIt).length,
      isDone: (text) => text === '宝贝在购物车等你哦！',
    })
  }

  /** Orders and pays for what is in the cart, or for one dish directly. */
  async function buy(dish?: Row): Promise<Row> {
    const number = 1 + dice.upTo(1)
    const lines = dish ? [{ ...dish, dish_number: number }] : own(cart)
    const price = lines.reduce((sum, line) => sum + line.dish_price * line.dish_number, 0)
    const before = { orders: own(orders).filter(isOpen).length, balance: guest.account.balance }
    guest.picks = async (sheet) => {
      if (!(sheet instanceof PopoverDemo)) return { pass: '123456' }
      sheet.number = number
      do await sheet.addcart(false)
      while (!sheet.isOver && dice.chance(0.8)) // without a response the sheet stays open
    }
    await means(guest, {
      what: dish ? `to eat ${number} ${dish.dish_name}` : 'to eat what is in the cart',
      async prepare() {
        if (dish && dice.chance(0.3)) await closeUnpaid()
        if (!guest.on('payDetailAdd') && !(await checkOut())) {
          const payment = await payLater()
          if (payment || !dish) return payment
          const screen = await guest.open(DishesDetailClient, { id: dish.id })
          await guest.does(() => screen.presentPopover())
        }
        const form = guest.on('payDetailAdd')
        if (form) form.field('tableware_method').value = '堂食'
        return guest.button(form, 'add') ?? payLater()
      },
      sees: async () => (await reads(guest, 'myOrderList')).list!.rows.filter(isPaid).length,
      stored: () => own(orders).filter(isPaid).length,
    })
    expect(own(orders).filter(isOpen).length - before.orders, 'orders for one meal').toBe(1)
    expect(before.balance - guest.account.balance, 'what the guest has paid').toBeCloseTo(price)
    expect(own(cart), 'what is left in the cart').toEqual([])
    return own(orders).filter(isOpen).at(-1)!
  }

  async function checkOut() {
    const screen = await reads(guest, 'shoppingCartList')
    const [stall] = screen.list!.rows
    if (!stall) return undefined
    updateToParent(stall, true)
    await guest.does(() => screen.onActionClick('settlement', stall))
    return guest.on('payDetailAdd')
  }

  /** Returns the tap that pays for an unpaid order. Dishes that are no longer in the cart have already been ordered. */
  async function payLater() {
    const screen = await reads(guest, 'myOrderList')
    const unpaid = screen.list!.rows.find(({ order_status }) => order_status === '待付款')
    return guest.button(screen, '_orderPay', unpaid)
  }

  /** Lets the cook close the unpaid order while the guest is paying. If the cook is faster, the guest orders again. */
  async function closeUnpaid() {
    const unpaid = own(orders, { order_status: '待付款' }).at(-1)
    if (unpaid) void (await buttonOf(cook, unpaid, 'caOrderTip', 'orderInfoBasicList', 'all'))?.()
  }

  async function cookMeal(order: Row) {
    await means(cook, {
      what: `${order.order_no} is ready`,
      prepare: () => buttonOf(cook, order, 'zuoOrItem', 'orderInfoBasicList', 'mine'),
      sees: async () => +!!(await find(cook, order, 'orderInfoBasicList', 'gotoOrder')),
      stored: () => +(world.row(orders, { id: order.id }).order_status === '待领餐'),
      isDone: (text) => text === '操作成功',
    })
  }

  /** Asks for a refund. Resolves to whether the cook grants it. */
  async function giveBack(order: Row): Promise<boolean> {
    const state = () => world.row(orders, { id: order.id }).back_status
    await means(guest, {
      what: `to give ${order.order_no} back`,
      prepare: () => buttonOf(guest, order, 'upOutOrItem', 'myOrderList'),
      sees: async () => +((await find(guest, order, 'myOrderList'))?.back_status === '待退单'),
      stored: () => +(state() === '待退单'),
      isDone: (text) => text === '已申请',
    })
    const isGranted = dice.chance(0.7)
    const before = [guest, cook].map(({ account }) => account.balance)
    await means(cook, {
      what: `${isGranted ? 'to' : 'not to'} take ${order.order_no} back`,
      prepare: () =>
        buttonOf(cook, order, isGranted ? 'okBasicTip' : 'noBasicTip', 'chargebackInfoBasicList', 'mine'),
      sees: async () => +!!(await find(cook, order, 'chargebackInfoBasicList', 'toApprovedByMe')),
      stored: () => +(state() === (isGranted ? '已退单' : '拒绝退单')),
      isDone: (text) => text === '操作成功',
    })
    const refund = isGranted ? Number(order.order_amount) : 0
    expect(guest.account.balance - before[0]!, 'what the guest got back').toBeCloseTo(refund)
    expect(before[1]! - cook.account.balance, 'what the cook gave back').toBeCloseTo(refund)
    return isGranted
  }

  async function fetchMeal(order: Row) {
    const { order_no } = order
    const inList = () => buttonOf(guest, order, 'uporItem', 'myOrderList')
    const besideCode = async () =>
      guest.button(await guest.open('OrderGetMealDetail', { order_no }), 'updaeLingCanStatus')
    await means(guest, {
      what: `to fetch ${order_no}`,
      prepare: dice.pick([inList, besideCode]),
      sees: async () => +((await find(guest, order, 'myOrderList'))?.order_status === '待评价'),
      stored: () => +(world.row(orders, { order_no }).order_status === '待评价'),
    })
  }

  async function appraise(order: Row) {
    const { order_no } = order
    const stars = 1 + dice.upTo(4)
    await means(guest, {
      what: `${order_no} gets ${stars} stars`,
      async prepare() {
        const screen = guest.on(AppraisePage) ?? (await guest.open(AppraisePage, { order_no }))
        if (!screen.lines.isKnown || !screen.head.value?.merchant_no) return undefined
        for (const line of screen.lines.value!) Object.assign(line, { starcore: stars, starval: '好' })
        Object.assign(screen, { star1: stars, star2: stars, star3: stars })
        return () => screen.addmevalute()
      },
      sees: async () => +((await find(guest, order, 'myOrderList'))?.order_status === '已完成'),
      stored: () => own('srv_rear_order_merchant_evaluated', { order_no }).length,
    })
    const scores = own('srv_rear_order_merchant_dish_evaluated', { order_no })
    const dishes = own('srv_rear_order_info_details', { order_no })
    expect(scores).toMatchObject(dishes.map(({ dish_no }) => ({ dish_no, dish_score: stars })))
  }
})

const rowOf = ({ list }: DeclaredScreen, { order_no }: Row) =>
  list!.rows.find((row) => row.order_no === order_no)

async function find(phone: Phone, order: Row, list: string, tab?: string) {
  return rowOf(await reads(phone, list, tab), order)
}

async function buttonOf(phone: Phone, order: Row, button: string, list: string, tab?: string) {
  const screen = await reads(phone, list, tab)
  return phone.button(screen, button, rowOf(screen, order))
}
