// A buyer fills the cart at several shops, orders everything together, and pays or cancels. Each paid item is then
// fetched or returned, and the order is rated.
import { expect } from 'vitest'
import { askerAt } from '../school/testing'
import { fenOf } from '../src/backend/money'
import type { Row } from '../src/backend/records'
import { depotAddressInfoList } from '../src/screens/checkout/addressLists'
import { cartInfo } from '../src/screens/checkout/cartInfo'
import { cartPayAdd } from '../src/screens/checkout/cartPayAdd'
import { GoodsAppraise } from '../src/screens/orders/GoodsAppraise'
import { GoodsDetail } from '../src/screens/shop/GoodsDetail'
import { CartPayAddPopPage } from '../src/screens/wallet/CartPayAddPopPage'
import { means, reads } from './person'
import { having, worlds } from './World'

const [orders, lines, cart] = [
  'srv_rear_mall_order_basic',
  'srv_rear_mall_order_details',
  'srv_rear_mall_cart_info',
] as const

worlds(async (world) => {
  const { dice } = world
  const buyer = world.phone(dice.pick(['S2002', 'T1001'])) // T1001 has red packets (discounts)
  buyer.canPay()
  const own = (table: string, columns?: Row) =>
    world.rows(table, { create_user: buyer.user.user_number, ...columns })
  const linesOf = ({ order_code }: Row) => world.rows(lines, { order_code })
  const stockOf = (goods_code: string) =>
    Number(world.row('srv_rear_mall_goods_info', { goods_code }).supply_number)

  for (let errands = 3; errands > 0; errands--) {
    const goods = dice.pick([['G0002'], ['G0003'], ['G0010', 'G0002']])
    const stock = goods.map(stockOf)
    for (const goods_code of goods) await addToCart(goods_code)
    const payment = dice.pick(['wallet', 'wallet', 'WeChat', 'none'] as const)
    const [first, ...others] = await order(goods, payment)
    if (payment === 'none') await cancel([first!, ...others])
    else if (dice.chance(0.4)) await receive(first!)
    if (own(cart).length) await emptyCart()
    await world.pass(60_000) // until all pending requests have timed out
    await reads(buyer, 'orderBasicList') // also sends lost stock changes
    expect(goods.map(stockOf), 'stock').toEqual(stock.map((pieces) => pieces - +(payment !== 'none')))
    if (dice.chance(0.5)) await world.pass(dice.upTo(20 * 60_000))
  }

  async function receive(one: Row) {
    for (const line of linesOf(one))
      if (dice.chance(0.7) || !(await giveBack(one, line))) await fetchLine(one, line)
    if (world.row(orders, { id: one.id }).order_status === '待评价') await appraise(one)
  }

  /** Empties the cart. Goods that were ordered stay in it if the request to remove them got lost. */
  async function emptyCart() {
    const screen = await readCart()
    await buyer.does(() => screen.selectAll(true))
    await buyer.does(() => screen.deleteTicked())
    expect(own(cart)).toEqual([])
  }

  async function addToCart(goods_code: string) {
    const count = (rows: Row[]) =>
      rows.filter(having({ goods_code })).reduce((sum, { number }) => sum + Number(number), 0)
    await means(buyer, {
      what: `${goods_code} in the cart`,
      async prepare() {
        const screen = buyer.on(GoodsDetail) ?? (await buyer.open(GoodsDetail, { goods_code }))
        return screen.canBuy ? () => screen.addcart() : undefined
      },
      sees: async () => count((await readCart()).lines),
      stored: () => count(own(cart, { type: '添加购物车' })),
      isDone: (text) => text === '宝贝在购物车等你哦！',
    })
  }

  async function readCart() {
    for (let tries = 0; ; tries++) {
      expect(tries, 'tries to read the cart').toBeLessThan(5)
      if (tries === 3) world.isNetworkBad = false
      await buyer.leave()
      const screen = await buyer.open(cartInfo)
      if (screen.list.status !== 'loading' && screen.list.rows.every(({ reading }) => reading?.isKnown))
        return screen
    }
  }

  /** Orders what is in the cart, and resolves to one order for each shop. */
  async function order(goods: string[], payment: 'wallet' | 'WeChat' | 'none'): Promise<Row[]> {
    const known = own(orders).map(({ id }) => id)
    const isPaying = payment !== 'none'
    const paidBefore = payments().length
    const isNew = ({ id, is_parent }: Row) => !known.includes(id) && is_parent === '否'
    const isMeant = (row: Row) => isNew(row) && (!isPaying || isPaid(row))
    buyer.picks = async (screen) => {
      if (!isPaying || !(screen instanceof CartPayAddPopPage)) return undefined
      if (payment === 'wallet') return { pass: '123456' }
      const paying = screen.weixinPay()
      return world.network.isBad && dice.chance(0.3) ? undefined : paying // the popover may close before WeChat does
    }
    const begun = buyer.told.length
    let isOrdered = false // as far as the user has seen
    await means(buyer, {
      what: isPaying ? 'to buy what is in the cart' : 'to order what is in the cart',
      async prepare() {
        isOrdered ||= buyer.told.slice(begun).includes('下单成功!')
        const form = !isOrdered && (buyer.on(cartPayAdd) ?? (await checkOut()))
        if (form) return () => form.settlement()
        const list = await reads(buyer, 'orderBasicList')
        return buyer.button(list, 'payItem', list.list!.rows.find(isNew))
      },
      async sees() {
        const { rows } = (await reads(buyer, 'orderBasicList')).list!
        isOrdered = rows.some(isNew)
        return wholesIn(rows.filter(isMeant))
      },
      stored: () => wholesIn(own(orders).filter(isMeant)),
      isDone: (text) => (isPaying ? /支付成功/.test(text) : text === '下单成功!'),
    })
    const made = own(orders).filter(isNew)
    expect(
      made
        .flatMap(linesOf)
        .map(({ goods_code }) => goods_code)
        .sort(),
    ).toEqual([...goods].sort())
    expect(payments().slice(paidBefore), 'payments').toHaveLength(+isPaying)
    return made
  }

  /** Returns all payments from the wallet and through WeChat. */
  function payments(): Row[] {
    const { user_number } = buyer.user
    return [
      ...world.rows('bank_trades', { user_number, trade_type: '商城购物' }),
      ...world.rows('wechat_orders', { user_number, paid: true }),
    ]
  }

  async function checkOut() {
    const screen = await readCart()
    if (!screen.lines.length) return undefined
    await buyer.does(() => screen.selectAll(true))
    await buyer.does(() => screen.settlement())
    const form = buyer.on(cartPayAdd)
    if (!form?.groups.isKnown) return undefined
    for (const group of form.resultscModel)
      for (const line of group.subCh) form.onItemFinish(group, line, '自取')
    await buyer.does(() => form.jumpDepot())
    const depots = buyer.on(depotAddressInfoList)
    const [depot] = depots?.list.rows ?? []
    if (depot) await buyer.does(() => depots!.selAddressInfo(depot))
    return form
  }

  async function cancel(ordered: Row[]) {
    const isClosed = ({ id, order_status }: Row) =>
      order_status === '关闭' && ordered.some((one) => one.id === id)
    const [first] = ordered
    await means(buyer, {
      what: `to cancel ${first!.order_code}`,
      async prepare() {
        const list = await reads(buyer, 'orderBasicList', dice.pick(['all', 'mine']))
        return buyer.button(list, 'caOrderTip', list.list!.rows.find(having({ id: first!.id })))
      },
      sees: async () => wholesIn((await reads(buyer, 'orderBasicList')).list!.rows.filter(isClosed)),
      stored: () => wholesIn(own(orders).filter(isClosed)),
      isDone: (text) => text === '操作成功',
    })
    expect(own(orders).filter(isClosed)).toHaveLength(ordered.length)
  }

  async function openLine({ order_code }: Row, { id }: Row) {
    for (let tries = 0; tries < 5; tries++) {
      await buyer.leave()
      const screen = await buyer.open('orderBasicDetail', { order_code })
      const line = screen.mainModel.subCh?.find(having({ id }))
      if (line) return { screen, line }
    }
    return undefined
  }

  async function fetchLine(one: Row, line: Row) {
    const isFetched = ({ back_state }: Row) => +(back_state === '已签收')
    await means(buyer, {
      what: `to fetch ${line.goods_name}`,
      async prepare() {
        const shown = await openLine(one, line)
        return shown && buyer.button(shown.screen, 'zuoItem', shown.line)
      },
      sees: async () => isFetched((await openLine(one, line))!.line),
      stored: () => isFetched(world.row(lines, { id: line.id })),
      isDone: (text) => text === '操作成功',
    })
  }

  /** Asks for a refund. Resolves to whether it is granted; after 30 s without a decision the demo school grants it. */
  async function giveBack(one: Row, line: Row): Promise<boolean> {
    const applications = 'srv_rear_mall_order_service'
    const rowIn = async () =>
      (await reads(buyer, 'orderBasicRefund')).list!.rows.find(having({ order_details_code }))
    const { order_details_code } = line
    const { balance } = buyer.account
    await means(buyer, {
      what: `to give ${line.goods_name} back`,
      async prepare() {
        if (!buyer.on('orderServiceAdd')) {
          const shown = await openLine(one, line)
          const tap = shown && buyer.button(shown.screen, 'orderServiceAdd', shown.line)
          if (tap) await buyer.does(tap)
        }
        const form = buyer.on('orderServiceAdd')
        if (form) form.field('back_reasons').value = '质量问题'
        return buyer.button(form, 'apply')
      },
      sees: async () => +!!(await rowIn()),
      stored: () => own(applications, { order_details_code }).length,
    })
    const { proc_instance_no, proc_state } = world.row(applications, { order_details_code })
    const isDecided = proc_state === '完成'
    const isGranted = isDecided || dice.chance(0.6)
    if (!isDecided)
      askerAt(world.school)('T1002', 'approval', {
        proc_instance_no,
        data: { proc_result: isGranted ? 'pass' : 'reject' },
      })
    const { back_state, back_amount } = (await rowIn())!.subCh[0]
    const returned = buyer.account.balance - balance
    expect(back_state).toBe(isGranted ? '退款完成' : '被拒绝')
    expect(returned).toBeCloseTo(isGranted ? Number(back_amount) : 0)
    expect(fenOf(returned), 'given back').toBeLessThanOrEqual(fenOf(one.order_amount))
    return isGranted
  }

  async function appraise({ order_code }: Row) {
    const stars = 1 + dice.upTo(4)
    const isScored = (row: Row) => +(row.order_status === '已完成')
    await means(buyer, {
      what: `${order_code} gets ${stars} stars`,
      async prepare() {
        const screen = buyer.on(GoodsAppraise) ?? (await buyer.open(GoodsAppraise, { order_code }))
        if (!screen.lines.isKnown) return undefined
        for (const line of screen.goods) Object.assign(line, { starcore: stars, starval: '好' })
        Object.assign(screen, { star1: stars, star2: stars, star3: stars })
        return () => screen.addmevalute()
      },
      sees: async () =>
        isScored((await reads(buyer, 'orderBasicList')).list!.rows.find(having({ order_code }))!),
      stored: () => isScored(world.row(orders, { order_code })),
    })
    const scores = linesOf({ order_code }).map(({ goods_code }) => ({ goods_code, goods_score: stars }))
    expect(own('srv_rear_mall_evaluated_goods', { order_code })).toMatchObject(scores)
    expect(own('srv_rear_mall_evaluated_merchant', { order_code })).toMatchObject([{ service_score: stars }])
  }
})

const isPaid = ({ order_status }: Row) => !['待付款', '关闭'].includes(order_status)

/** Counts orders. Those that were placed together count as one. */
const wholesIn = (rows: Row[]) =>
  new Set(rows.map(({ parent_order_code, order_code }) => parent_order_code || order_code)).size
