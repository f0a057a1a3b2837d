// Orders of the shop: their lines, their delivery groups, after-sale applications and evaluations.
import { clock, menu, numbered, Refusal, type Area, type Ask, type Nesting } from '../area'
import { payBack } from '../bank'
import {
  freePackets,
  goodsOf,
  isCarrierOf,
  isToPickUp,
  linesOf,
  merchantOf,
  merchantOrdersOf,
  unorderedOf,
  usablePacketsOf,
} from '../mall'
import type { Query, Row } from '../query'
import { amountOf, fen, priceOf } from '../prices'
import { onItsWay, sampleOrders } from '../sampleOrders'
import type { School } from '../school'
import { approveSoon, soon } from '../workflow'
import { recall } from './parcels'

const orders = 'srv_rear_mall_order_basic'
const lines = 'srv_rear_mall_order_details'
const parcels = 'srv_rear_mall_delivery_parcel'
const applications = 'srv_rear_mall_order_service'
const grants = 'srv_rear_mall_coupon_grant'

const secondsToPay = 24 * 60 * 60
/** The time from a payment until the goods are shipped, in seconds. */
const packingTime = 60
const place = { sys_name: 'REAR' } as const

export default (): Area => {
  const sample = sampleOrders()
  return {
    tables: {
      userMenuService: [
        menu('我的订单', 'orderBasicList', 'receipt', { ...place, app_seq: 660 }),
        menu('我的包裹', 'orderDetailsParcelList', 'cube', { ...place, app_seq: 661 }),
        menu('退款/售后', 'orderBasicRefund', 'arrowUndo', { ...place, app_seq: 662 }),
        menu('评价中心', 'centerEvaluationList', 'star', { ...place, app_seq: 663 }),
      ],
      [orders]: {
        rows: sample.orders,
        add: takeOrder,
        update: changeOrder,
        tabs: {
          待付款: inState('待付款'),
          待发货: inState('准备中', '制作中'),
          配送中: inState('已发货', '部分发货'),
          待自取: ({ dzq }) => dzq === '待自取',
        },
      },
      [lines]: {
        rows: sample.lines,
        add: takeLine,
        update: changeLine,
      },
      srv_rear_mall_order_details_parcel: deliveryGroups,
      [parcels]: sample.parcels,
      srv_rear_mall_delivery_parcel_package: sample.packages,
      srv_rear_mall_delivery_track_record: sample.steps,
      [applications]: { rows: sample.applications, add: takeApplication },
      srv_rear_mall_evaluated_merchant: { rows: [], check: checkEvaluation, scoreOf: 'order_code' },
      srv_rear_mall_evaluated_goods: {
        rows: [],
        check: checkEvaluation,
        add: signEvaluation,
        scoreOf: 'order_details_code',
      },
    },
    processes: {
      'proc-rear-mall-order-service': {
        title: '售后申请',
        steps: { 1: '商户审核' },
        about: 'goods_name',
        reasons: { 拒绝: '商品已经使用过，不能退货' },
        onFinished: refund,
        onRefused: (application, school) => void (appliedLine(school, application).back_state = '被拒绝'),
      },
    },
    services: {
      [orders]: refreshOrders,
      [lines]: refreshOrders,
      srv_rear_mall_order_details_parcel: refreshOrders,
    },
  }
}

function inState(...states: string[]) {
  return ({ order_status }: Row) => states.includes(String(order_status))
}

/**
 * Ships the paid orders that are due, and updates the columns that are derived from other tables. Runs before each
 * request for orders, lines or delivery groups.
 */
function refreshOrders(ask: Ask): undefined {
  const { school } = ask
  for (const order of school.store.rows(orders)) {
    if (secondsSince(order.pay_time) > packingTime) ship(order, ask)
    const own = linesOf(school, order)
    const age = secondsSince(order.create_time)
    const left = Math.round(Math.min(Math.max(secondsToPay - age, 0), secondsToPay))
    Object.assign(order, {
      merchant_state: merchantOf(school, order.merchant_code)?.merchant_state,
      parcel_code: own.find((line) => line.parcel_code)?.parcel_code ?? '',
      dzq: own.some(isToPickUp) ? '待自取' : '',
      details_number: own.reduce((sum, line) => sum + Number(line.number), 0),
      remaining_time: order.order_status === '待付款' ? left : null,
    })
    if (order.order_status === '待付款' && !left) close(order, school)
    for (const line of own) {
      const isLast = own.every((other) => other.parcel_code === line.parcel_code || !isAwaited(other))
      Object.assign(line, { merchant_name: order.merchant_name, is_complete: Number(isLast) })
    }
  }
}

const secondsSince = (time: unknown) =>
  (clock().getTime() - Date.parse(String(time).replace(' ', 'T'))) / 1000

/** Ships what the buyer has paid for, because no merchant works at the demo school. */
function ship(order: Row, ask: Ask) {
  const { school, user } = ask
  const packed = linesOf(school, order).filter(
    ({ state, back_state }) => state === '准备中' && back_state === '未退货',
  )
  if (!packed.length || order.create_user !== user.user_number) return
  const { order_code, receive_name, contact_way, delivery_address } = order
  const parcel_code = numbered('PC2025', Number(order.id))
  const parcel = { parcel_code, order_code, receive_name, contact_way, delivery_address, ...onItsWay }
  school.store.add(parcels, parcel, ask)
  school.store.add(
    'srv_rear_mall_delivery_track_record',
    { parcel_code, remark: `配送员${onItsWay.courier_name}已取货，正在配送` },
    ask,
  )
  for (const line of packed) Object.assign(line, { parcel_code, state: '配送中' })
  const hasAll = linesOf(school, order).every((line) => line.parcel_code || !isAwaited(line))
  order.order_status = hasAll ? '已发货' : '部分发货'
}

const isGivenBack = ({ back_state }: Row) => back_state === '退款完成'
const isAwaited = (line: Row) => !['已签收', '完成'].includes(String(line.state)) && !isGivenBack(line)

function orderOf(school: School, { order_code }: Row): Row {
  const order = school.store.rows(orders).find((row) => row.order_code === order_code)
  if (!order) throw new Refusal('订单不存在')
  return order
}

function checkBuyer(order: Row, user: Row) {
  if (order.create_user !== user.user_number) throw new Refusal('只能操作自己的订单')
}

/** Refuses a second refund. The app may still offer one if it has not received the response to the first. */
function checkKept(line: Row) {
  if (isGivenBack(line)) throw new Refusal('该商品已经退款')
}

function changeOrder(order: Row, { order_status }: Row, ask: Ask) {
  if (order_status !== '待评价' || !isCarrierOf(order, ask.user, ask.school)) checkBuyer(order, ask.user)
  const isUnpaid = inState('待付款', '关闭')(order)
  const parts = merchantOrdersOf(ask.school, order)
  if (order_status !== '关闭') {
    // Otherwise, buyers could mark their orders as paid.
    if (!['待评价', '已完成'].includes(String(order_status)) || isUnpaid)
      throw new Refusal(`订单状态:${order.order_status}`)
    return
  }
  if (!isUnpaid || !parts.every(inState('待付款', '关闭'))) throw new Refusal('订单已支付，不能取消')
  for (const part of [order, ...parts]) close(part, ask.school)
}

/** Closes an unpaid order, which no longer holds its goods and red packets. */
function close(order: Row, school: School) {
  order.order_status = '关闭'
  freePackets(school, order, '是')
  for (const line of linesOf(school, order)) line.state = null
}

function changeLine(line: Row, changes: Row, ask: Ask) {
  const order = orderOf(ask.school, line)
  if (changes.state !== '已签收' || !isCarrierOf(order, ask.user, ask.school)) checkBuyer(order, ask.user)
  // Otherwise, buyers could get money back for goods that they keep.
  const isAllowed = (column: string, ...values: string[]) =>
    !(column in changes) || values.includes(String(changes[column]))
  if (!isAllowed('state', '已签收', '完成') || !isAllowed('back_state', '已签收', '待退款'))
    throw new Refusal('您没有修改商品状态的权限')
  if ('back_state' in changes) checkKept(line)
  if (inState('待付款', '关闭')(order)) throw new Refusal(`订单状态:${order.order_status}`)
  if (changes.back_state === '待退款') {
    if (line.state !== '准备中') throw new Refusal('只有准备中的商品可以直接退款')
    changes.back_type = '只退款'
    soon(ask.school, () => {
      if (!isGivenBack(line))
        giveBack(line, paidFor(ask.school, line).toFixed(2), line.order_details_code, ask.school)
    })
  }
  if (changes.back_state !== '已签收') return

  line.state = '已签收'
  complete(order, ask.school)
}

/**
 * Updates an order after goods were received or refunded. It can be rated once nothing more will arrive. If everything
 * but its gifts was refunded, its gifts are lost: goods that were not sent yet, and red packets. The order is then closed,
 * unless it was rated before.
 */
function complete(order: Row, school: School) {
  const isRated = order.order_status === '已完成'
  const own = linesOf(school, order)
  if (own.every((line) => isGivenBack(line) || line.goods_type === '赠品')) {
    if (!isRated) order.order_status = '关闭'
    for (const gift of own.filter(isAwaited)) gift.state = null
    for (const packet of school.store.rows(grants))
      if (packet.gift_of === order.order_code) packet.is_expired = '是'
  } else if (!isRated && !own.some(isAwaited)) order.order_status = '待评价'
}

/** Returns one row for each parcel of an order, one for goods to be picked up, and one for goods in preparation. */
function deliveryGroups({ school, user }: Ask): Row[] {
  const groups = new Map<string, Row>()
  for (const line of school.store.rows(lines)) {
    const group = groupOf(school, line)
    if (!group) continue
    const { order_code, create_user, create_time } = orderOf(school, line)
    const key = [order_code, group.parcel_code ?? group.delivery_state].join()
    if (!groups.has(key)) groups.set(key, { id: line.id, order_code, create_user, create_time, ...group })
  }
  return [...groups.values()].filter(({ create_user }) => create_user === user.user_number)
}

function groupOf(school: School, line: Row): Row | undefined {
  const { parcel_code = null, delivery_mode, state } = line
  const parcel = school.store.rows(parcels).find((row) => row.parcel_code === parcel_code)
  if (parcel) {
    const { delivery_state } = parcel
    return {
      parcel_code,
      delivery_state: delivery_state === '已签收' ? '完成' : delivery_state,
      delivery_mode: delivery_state === '配货中' ? '配货中' : delivery_mode,
    }
  }
  if (isToPickUp(line))
    return { parcel_code, delivery_mode, delivery_state: '待自取', pick_up_station: line.depot_name }
  return state === '准备中' ? { parcel_code, delivery_mode, delivery_state: state } : undefined
}

function appliedLine(school: School, { order_details_code }: Row): Row {
  const line = school.store.rows(lines).find((row) => row.order_details_code === order_details_code)
  if (!line) throw new Refusal('订单不存在')
  return line
}

function takeApplication(application: Row, ask: Ask) {
  const { school, user } = ask
  const line = appliedLine(school, application)
  const order = orderOf(school, line)
  checkBuyer(order, user)
  checkKept(line)
  if (inState('待付款', '关闭')(order)) throw new Refusal(`订单状态:${order.order_status}`)
  application.apply_no = numbered('SH', application.id)
  line.back_state = '待审核'
  line.back_type = application.back_type === '仅退款' ? '只退款' : application.back_type
  approveSoon(application.proc_instance_no, ask)
}

function refund(application: Row, school: School) {
  const line = appliedLine(school, application)
  const { apply_no, back_amount_apply, back_type } = application
  if (['维修', '退换货'].includes(String(back_type))) return void (line.back_state = '未退货') // the buyer keeps it
  const wanted = Math.max(Number(back_amount_apply) || 0, 0) // a negative refund would take money from the buyer
  const back_amount = Math.min(wanted, paidFor(school, line)).toFixed(2)
  application.back_amount = back_amount
  if (isGivenBack(line)) return // a seed row, already refunded
  giveBack(line, back_amount, apply_no, school)
}

function giveBack(line: Row, back_amount: string, number: unknown, school: School) {
  Object.assign(line, { back_state: '退款完成', back_amount, state: isAwaited(line) ? null : line.state })
  const order = orderOf(school, line)
  const seller = merchantOf(school, order.merchant_code)?.merchant_uid
  payBack(school, order.create_user, seller, back_amount, `${line.goods_name} ${number}`)
  complete(order, school)
  const packed = linesOf(school, order).filter(({ parcel_code }) => parcel_code === line.parcel_code)
  if (packed.every(({ state }) => state === null)) recall(school, line.parcel_code)
}

/** Returns what the buyer has paid for a line, in yuan. The discounts of an order are shared by all its goods. */
function paidFor(school: School, line: Row): number {
  const order = orderOf(school, line)
  const isWhole = ({ order_code }: Row) => order_code === order.parent_order_code
  const whole = school.store.rows(orders).find(isWhole) ?? order
  const cost = fen(line.total_amount)
  const share = (saved: unknown, { total_amount }: Row) =>
    Math.ceil((fen(saved ?? 0) * cost) / fen(total_amount))
  return (cost - share(order.discount_amount, order) - share(whole.kd_discount_amount, whole)) / 100
}

function checkEvaluation(evaluation: Row, { user, school }: Ask) {
  const order = orderOf(school, evaluation)
  checkBuyer(order, user)
  if (inState('待付款', '关闭')(order)) throw new Refusal(`订单状态:${order.order_status}`)
  const { goods_code, order_details_code } = evaluation
  const isBought = (line: Row) =>
    line.goods_code === goods_code && line.order_details_code === order_details_code
  // The shop's own score names neither.
  if ((goods_code || order_details_code) && !linesOf(school, order).some(isBought))
    throw new Refusal('只能评价自己购买的商品')
}

function signEvaluation(evaluation: Row, { user, school }: Ask) {
  const isNamed = evaluation.is_anonymous !== '是'
  evaluation.nickname = isNamed ? user.user_disp : '匿名用户'
  evaluation.img_no = isNamed ? user.photo_url : null
  const goods = goodsOf(school, evaluation.goods_code)
  const isSame = (row: Row) => row.order_details_code === evaluation.order_details_code
  const isFirst = !school.store.rows('srv_rear_mall_evaluated_goods').some(isSame)
  if (goods && isFirst) goods.evaluated_count = Number(goods.evaluated_count) + 1
}

function takeOrder(order: Row, ask: Ask, { children, parent }: Nesting) {
  const { school } = ask
  if ((order.order_status ?? '待付款') !== '待付款') throw new Refusal('新订单只能是待付款')
  const isPart = parent?.isNew && parent.table === orders
  const within = (table: string): Row[] =>
    children.filter(({ serviceName }) => serviceName === table).flatMap(({ data }) => (data ?? []) as Row[])
  const [bought, parts] = [within(lines), within(orders)]
  if (parts.length && (isPart || bought.length)) throw new Refusal('订单有误，请重新结算')
  Object.assign(order, {
    order_code: `M${Date.now()}${order.id}`,
    parent_order_code: isPart ? parent.row.order_code : null,
    is_parent: parts.length ? '是' : '否',
    ...{ order_status: '待付款', pay_status: '否', pay_time: null, is_booked_out: null },
    ...{ order_no: null, merchant_no: null }, // columns of the canteen's orders, which name the payee
  })
  const merchants = String(order.merchant_code)
    .split(',')
    .map((code) => merchantOf(school, code))
    .filter((merchant) => !!merchant)
  const closed = merchants.find(({ merchant_state }) => merchant_state !== '正常')
  if (closed) throw new Refusal(`${closed.merchant_name}已经${closed.merchant_state}`)
  order.merchant_name = merchants.map(({ merchant_name }) => merchant_name).join()

  if (!bought.length && !parts.length) return takePaymentByCode(order, merchants, children)
  // With some kinds of red packets, the order has no discount, but a row that names the packet.
  const named = within(grants).map(({ coupon_serial_no }) => coupon_serial_no)
  const isNamed = (packet: Row) => packet.general_use === '是' && named.includes(packet.coupon_serial_no)
  const chosen = usablePacketsOf(school, ask.user.user_number).find(isNamed)
  if (chosen) order.kd_discount_amount = chosen.face_value
  const due = amountOf(order, bought, parts, school)
  if (fen(order.order_amount) !== due) throw new Refusal('订单金额有误，请重新结算')

  const saved = (parts.length ? parts : [order]).map((row) => fen(row.discount_amount ?? 0))
  const amount = saved.reduce((sum, one) => sum + one, due + fen(order.kd_discount_amount ?? 0)) / 100
  const spend = (face_value: unknown, fits: (packet: Row) => boolean) =>
    spendPacket(ask, order, face_value, (packet) => fits(packet) && amount >= Number(packet.use_option_start))
  spend(order.kd_discount_amount, (packet) => (chosen ? packet === chosen : packet.general_use === '是'))
  if (!parts.length) spend(order.discount_amount, (packet) => packet.merchant_code === order.merchant_code)
}

/** A buyer at a shop's counter has scanned its code. Only such an order has no goods, and keeps the amount that was sent. */
function takePaymentByCode(order: Row, merchants: Row[], children: Query[]) {
  const isByCode = order.pay_method === '现场收费' && merchants.length === 1 && !children.length // no red packets either
  if (!isByCode || !(Number(order.order_amount) > 0)) throw new Refusal('订单中没有商品')
  Object.assign(order, { total_amount: order.order_amount, discount_amount: 0, kd_discount_amount: 0 })
}

/** Uses up a red packet (coupon). It is found by its face value, as the order has only the amount of the discount. */
function spendPacket(
  { school, user }: Ask,
  { order_code }: Row,
  amount: unknown,
  fits: (packet: Row) => boolean,
) {
  if (!Number(amount)) return
  const packets = usablePacketsOf(school, user.user_number).filter(fits)
  const packet = packets.find(({ face_value }) => Number(face_value) === Number(amount))
  if (!packet) throw new Refusal('红包已使用或已过期')
  Object.assign(packet, { used_flag: '是', order_code })
}

function takeLine(line: Row, { school }: Ask) {
  line.order_details_code = `${line.order_code}-${line.id}`
  Object.assign(line, { state: '待付款', back_state: '未退货', back_type: '未退单', parcel_code: null })
  line.delivery_mode ??= '自取' // not delivered, because no fee was paid for it
  const { goods_name, merchant_code, main_pictures } = goodsOf(school, line.goods_code)!
  if (Number(line.number) > unorderedOf(school, line)) throw new Refusal(`${goods_name}库存不足`)
  // A refund depends on it.
  const total_amount = ((priceOf(school, line, merchant_code) * Number(line.number)) / 100).toFixed(2)
  Object.assign(line, { merchant_code, main_pictures, total_amount })
}
