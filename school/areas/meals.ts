// Canteen carts and orders, up to the refund. The school sets the amounts, order numbers and states.
import { clock, day, menu, now, picture, Refusal, sample, valueOf, type Area, type Ask } from '../area'
import { isBooked, payBack } from '../bank'
import { dishOf, groupsOf, stallOf, summaryOf, totalOf } from '../canteen'
import { matches, type Row } from '../query'
import type { School } from '../school'
import { kindOf } from '../store'

const orders = 'srv_rear_order_info_basic'
const details = 'srv_rear_order_info_details'
const cart = 'srv_rear_order_cart_info'

/** An order line's `amount` is what one portion was sold for, and `dish_price` its list price. */
const dish = (
  dish_no: string,
  dish_name: string,
  dish_pictures: string,
  amount: number,
  dish_price: number,
) => ({
  ...{ dish_no, dish_name, dish_pictures, amount, dish_price },
  ...{ dish_company: '份', dishes_flavor: '', number: 1 },
})
const beef = { ...dish('CY0001', '红烧牛肉面', picture('restaurant'), 12, 14), dishes_flavor: '微辣,加香菜' }
const tomato = dish('CY0002', '番茄鸡蛋面', picture('egg', 1), 9, 10)
const soyMilk = { ...dish('CY0005', '豆浆', picture('cafe', 4), 2, 3), dish_company: '杯' }

const seeded: [customer: string, state: string, time: Parameters<typeof day>, lines: Row[], more?: Row][] = [
  ['S2001', '待付款', [0, '08:10'], [beef]],
  ['T1001', '待领餐', [0, '07:40'], [tomato, soyMilk]],
  ['T1001', '待评价', [-1, '11:50'], [{ ...tomato, number: 2 }]],
  ['T1002', '待领餐', [-1, '17:30'], [{ ...beef, number: 2 }], { back_status: '待退单' }],
  ['T1001', '关闭', [-2, '12:05'], [beef, soyMilk]],
  ['S2002', '待制作', [0, '07:55'], [beef, { ...soyMilk, number: 2 }]],
]
const costOf = ({ amount, number }: Row) => Number(amount) * Number(number)
const numberOf = (id: unknown) => `C2024${String(id).padStart(4, '0')}`
const isIn =
  (...states: string[]) =>
  (order: Row) =>
    states.includes(String(order.order_status))

/** The time from a payment until the stall's dishes are ready, in milliseconds. */
const cookingTime = 30_000

/** Returns whether an order is a payment by QR code, which has no dishes to make or to collect. */
const isByCode = ({ pay_method }: Row) => pay_method === '扫码支付'

type Changes = Record<'order_status' | 'back_status', Record<string, string[]>>

/** The changes that each party can make, and the states of the order in which they can make them. */
const changesOf: Record<'buyer' | 'stall', Changes> = {
  buyer: {
    order_status: {
      关闭: ['待付款', '关闭'],
      已付款: ['待付款', '已付款'],
      待评价: ['已付款', '待制作', '待领餐', '待评价'],
      已完成: ['待评价', '已完成'],
    },
    back_status: { 待退单: ['待领餐'] },
  },
  stall: {
    order_status: {
      关闭: ['待付款', '关闭'],
      待领餐: ['已付款', '待制作', '待领餐', '待评价', '已完成'],
      待评价: ['已付款', '待制作', '待领餐', '待评价'],
    },
    back_status: {
      待退单: ['已付款', '待制作', '待领餐'],
      拒绝退单: ['已付款', '待制作', '待领餐', '待评价', '已完成'],
    },
  },
}

export default (): Area => ({
  tables: {
    [cart]: {
      rows: [],
      add(line, { school }) {
        const dish = dishOf(school, line.dish_no)
        if (dish?.supply_state !== '上架') throw new Refusal('该菜肴已下架')
        if (stallOf(school, dish.merchant_no)?.merchant_state !== '正常')
          throw new Refusal('该商户已停止营业')
        const flavors = school.store.rows('srv_rear_order_merchant_dishes_flavor')
        const chosen = String(line.flavor_no).split(',')
        const copied = [
          'merchant_no',
          'dish_name',
          'dish_pictures',
          'dish_company',
          'dish_price',
          'dish_old_price',
          'packing_charge',
          'mixed_coefficient',
        ]
        for (const column of copied) line[column] = dish[column] ?? null
        line.dishes_flavor = flavors
          .filter(({ flavor_no }) => chosen.includes(String(flavor_no)))
          .map(({ flavor_name }) => flavor_name)
          .join(',')
      },
    },

    [`${cart}_list`]: ({ school, user }) =>
      groupsOf(ownLines(school, user), 'merchant_no').map((lines) => summaryOf(school, lines)),

    [orders]: {
      rows: seeded.map(([customer, order_status, time, lines, more], index) => ({
        ...{ order_no: numberOf(index + 1), order_status, create_time: day(...time) },
        ...{ merchant_no: 'M3001', merchant_name: '一食堂面馆', order_uid: customer, create_user: customer },
        ...{ total_amount: totalOf(lines.map(costOf)), order_amount: totalOf(lines.map(costOf)) },
        ...{
          packing_charge: 0,
          discount_amount: 0,
          details_number: totalOf(lines.map(({ number }) => number)),
        },
        ...{ pay_method: '在线支付', tableware_method: '堂食', tableware_number: 1 },
        ...more,
      })),
      tabs: {
        待制作: (order) => isIn('已付款', '待制作')(order) && !isByCode(order),
        待领餐: isIn('待领餐'),
        待退单: ({ back_status }) => back_status === '待退单',
        // The list of refunds also sends "完成", but with a condition on `back_status`.
        完成: (order, _user, _school, { condition = [] }) =>
          condition.some(({ colName, ruleType }) => colName === 'back_status' && ruleType === 'notnull')
            ? order.back_status !== '待退单'
            : isIn('待评价', '已完成', '已退单')(order) || (isIn('已付款')(order) && isByCode(order)),
      },
      add: place,
      update(order, changes, { school, user }) {
        const parties = { buyer: order.create_user, stall: order.merchant_no }
        const allowed = (['buyer', 'stall'] as const).filter((party) => parties[party] === user.user_number)
        if (!allowed.length) throw new Refusal('只能操作自己的订单')
        for (const column of ['order_status', 'back_status'] as const) {
          const isAllowed = allowed.some((party) =>
            changesOf[party][column][String(changes[column])]?.includes(String(order.order_status)),
          )
          if (column in changes && !isAllowed) throw new Refusal(`订单状态:${order.order_status}`)
        }
        // The payer's app reports a transfer. A meal is marked as paid by the payment itself.
        const isPaid = isBooked(school, order.order_no)
        if (changes.order_status === '已付款' && !(isByCode(order) && isPaid))
          throw new Refusal('订单尚未支付')
        // Without the answer to a transfer, its order still looks unpaid.
        if (changes.order_status === '关闭' && isPaid) throw new Refusal('订单已支付，不能取消')
        // A second phone at the stall may have a stale list, and report a meal as ready that was already collected. The
        // order then keeps its state.
        if (changes.order_status === '待领餐' && isIn('待评价', '已完成')(order)) delete changes.order_status
        // Otherwise, the buyer would get the meal and the money.
        if (changes.order_status === '待评价' && order.back_status === '待退单')
          changes.back_status = '拒绝退单'
      },
    },

    [details]: {
      rows: seeded.flatMap(([create_user, , , lines], index) =>
        lines.map((line) => ({ ...line, order_no: numberOf(index + 1), create_user, merchant_no: 'M3001' })),
      ),
    },

    srv_rear_order_merchant_evaluated: {
      rows: [],
      scoreOf: 'order_no',
      add({ order_no }, { school, user }) {
        const order = orderOf(school, order_no)
        if (order.create_user !== user.user_number) throw new Refusal('只能评价自己的订单')
        if (isIn('待付款', '关闭')(order)) throw new Refusal(`订单状态:${order.order_status}`)
        if (order.order_status === '待评价') order.order_status = '已完成'
      },
    },

    userMenuService: [
      menu('餐厅购物车', 'shoppingCartList', 'cart', { sys_name: 'REAR', app_seq: 600 }),
      menu('我的餐单', 'myOrderList', 'receipt', { sys_name: 'REAR', app_seq: 601 }),
      menu('订餐确认', 'payDetail', 'checkmarkCircle', sample(910)),
      menu('退餐', 'retreatMealAdd', 'arrowUndo', sample(910)),
    ],
  },

  services: {
    [cart]: (ask) => {
      if (kindOf(ask.query) !== 'add') return undefined
      return { resultCode: String(ask.school.store.add(cart, ask.data, ask).id) } // "buy now" continues with the id
    },

    // A read by `cart_id` returns the sum of those lines only.
    [`${cart}_list`]: ({ query, school, user }) => {
      const lines = ownLines(school, user, valueOf(query, 'cart_id') ?? '')
      return lines.length ? { data: [summaryOf(school, lines)] } : undefined
    },

    [orders]: (ask) => {
      runStalls(ask.school)
      if (kindOf(ask.query) !== 'delete') return undefined
      // The app sends this delete to the address for updates.
      if (orderOf(ask.school, valueOf(ask.query, 'order_no')).order_status !== '关闭')
        throw new Refusal('只能删除已关闭的订单')
      ask.school.store.write(ask.query, ask)
      return { resultCode: 'SUCCESS' }
    },

    [`${orders}_back_seq`]: refund,
    [`${orders}_analysis`]: salesOf,
  },
})

function orderOf(school: School, order_no: unknown): Row {
  const order = school.store.rows(orders).find((row) => row.order_no === order_no)
  if (!order) throw new Refusal('订单不存在')
  return order
}

/** Returns the user's cart lines: all of them, or those whose ids `cart_id` lists, separated by commas. */
function ownLines(school: School, { user_number }: Row, cart_id?: unknown): Row[] {
  const isNamed = ({ id }: Row) => cart_id === undefined || String(cart_id).split(',').includes(String(id))
  return school.store.rows(cart).filter((line) => line.create_user === user_number && isNamed(line))
}

/** Turns cart lines into an order, and computes its amounts. Refuses it if the app has sent a different total. */
function place(order: Row, ask: Ask) {
  const { school, user } = ask
  if ((order.order_status ?? '待付款') !== '待付款') throw new Refusal('新订单只能是待付款')
  Object.assign(order, {
    ...{ order_status: '待付款', pay_status: null, pay_time: null, back_status: null },
    ...{ order_code: null, is_parent: null }, // columns of the shop's orders, which name what else is paid
  })
  if (isByCode(order)) {
    // The app has already set the number and the amount. The number must be a new one: a payment is found by it, even if
    // its order was deleted.
    const { merchant_no, order_no } = order
    const isKnown =
      isBooked(school, order_no) || school.store.rows(orders).some((other) => other.order_no === order_no)
    if (!/^W/.test(String(order_no)) || isKnown) throw new Refusal('订单号已被使用')
    if (!(Number(order.order_amount) > 0)) throw new Refusal('订单金额有误，请重新输入')
    order.merchant_name =
      stallOf(school, merchant_no)?.merchant_name ?? school.account(merchant_no)?.user_disp
    return
  }
  const lines = ownLines(school, user, order.cart_id ?? '')
  const portions = lines.map(({ dish_number }) => Number(dish_number))
  if (
    !portions.some((count) => count > 0) ||
    !portions.every((count) => Number.isInteger(count) && count >= 0)
  )
    throw new Refusal('订单中没有菜肴')
  if (groupsOf(lines, 'merchant_no').length > 1) throw new Refusal('一个订单只能包含一家商户')

  const gone = lines.find(({ dish_no }) => dishOf(school, dish_no)?.supply_state !== '上架')
  if (gone) throw new Refusal(`${gone.dish_name}已下架`)

  const { merchant_no, merchant_name, total_amount, ...summary } = summaryOf(school, lines)
  const { merchant_state, merchant_address, merchant_description } = stallOf(school, merchant_no)!
  if (merchant_state !== '正常') throw new Refusal('该商户已停止营业')
  order.tableware_method ??= Number(order.packing_charge) ? '外带' : '堂食'
  const packing_charge = order.tableware_method === '堂食' ? 0 : summary.packing_charge
  const order_amount = totalOf([total_amount, packing_charge])
  if (Number(order.order_amount ?? order_amount) !== order_amount)
    throw new Refusal('订单金额有误，请重新结算')
  Object.assign(order, {
    ...{ order_no: numberOf(order.id), order_status: '待付款', create_user: user.user_number },
    ...{ merchant_no, merchant_name, merchant_address, merchant_description },
    ...{ total_amount, packing_charge, discount_amount: 0, order_amount },
    order_uid: order.order_uid || user.user_number,
    details_number: totalOf(lines.map(({ dish_number }) => dish_number)),
  })
  const cartRows = school.store.rows(cart)
  for (const line of lines) {
    const prices = { amount: line.dish_price, dish_price: line.dish_old_price ?? line.dish_price }
    school.store.add(details, { ...line, ...prices, order_no: order.order_no, number: line.dish_number }, ask)
    cartRows.splice(cartRows.indexOf(line), 1)
  }
}

/** Processes the orders and refunds of stalls whose owners have no account, and so can't do it in the app. */
function runStalls(school: School) {
  for (const order of school.store.rows(orders)) {
    const waited = clock().getTime() - Date.parse(String(order.pay_time).replace(' ', 'T'))
    if (school.account(order.merchant_no) || isByCode(order) || !(waited > cookingTime)) continue
    if (order.order_status === '待制作') order.order_status = '待领餐'
    if (order.back_status === '待退单') takeBack(order, school)
  }
}

function refund({ query, school, user }: Ask): Row {
  const order = orderOf(school, valueOf(query, 'order_no'))
  if (order.merchant_no !== user.user_number) throw new Refusal('不能修改别人的记录')
  if (order.back_status !== '待退单') throw new Refusal('该订单没有待处理的退单申请')
  takeBack(order, school)
  return { resultCode: 'SUCCESS' }
}

function takeBack(order: Row, school: School) {
  const { create_user, merchant_no, merchant_name, order_no, order_amount } = order
  payBack(school, create_user, merchant_no, order_amount, `${merchant_name} ${order_no}`)
  Object.assign(order, { order_status: '已退单', back_status: '已退单', back_time: now() })
}

/** Returns the sales of each dish at the caller's stall, by the time of day. An end without a time includes its day. */
function salesOf({ query, school, user }: Ask): Row {
  const value = [valueOf(query, 'start_time'), valueOf(query, 'end_time')]
  const sold = school.store
    .rows(orders)
    .filter((order) => order.merchant_no === user.user_number && !isIn('待付款', '关闭', '已退单')(order))
    .filter((order) =>
      matches(order, { condition: [{ colName: 'create_time', ruleType: 'between', value }] }),
    )
    .flatMap((order) => {
      const hour = Number(String(order.create_time).slice(11, 13))
      const period = hour < 10 ? 'breakfast' : hour < 15 ? 'lunch' : 'dinner'
      const lines = school.store.rows(details).filter(({ order_no }) => order_no === order.order_no)
      return lines.map((line): Row => ({ ...line, period }))
    })
  const data = groupsOf(sold, 'dish_name').map((lines) => {
    const row: Row = { dish_name: lines[0]!.dish_name }
    for (const period of ['breakfast', 'lunch', 'dinner', 'total']) {
      const then = lines.filter((line) => period === 'total' || line.period === period)
      row[`${period}_amount`] = totalOf(then.map(costOf))
      row[`${period}_count`] = totalOf(then.map(({ number }) => number))
    }
    return row
  })
  return { data }
}
