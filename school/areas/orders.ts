// Orders of the shop with their lines, as the checkout and the payment on the spot write them.
import { day, Refusal, type Area, type Ask } from '../area'
import { goodsOf, merchantOf, usablePacketsOf, variantOf } from '../mall'
import { picture, type Icon } from '../pictures'
import type { Row } from '../query'

export default (): Area => {
  const [stationery, apples, clip, notebook] = [
    shopOrder('T1001', 36.9, '笔记本 2 本，中性笔 1 盒'),
    shopOrder('S2001', 12.5, '苹果 1 斤'),
    shopOrder('S2001', 0.29, '回形针 1 枚'),
    shopOrder('S2002', 12, '笔记本 1 本'),
  ]
  return {
    tables: {
      srv_rear_mall_order_basic: { rows: [stationery, apples, clip, notebook], add: takeOrder },
      srv_rear_mall_order_details: {
        rows: [
          line(stationery, 'G0002', '线圈笔记本 A5', 'book', 12, 2),
          line(stationery, 'G0003', '中性笔 0.5mm 12支装', 'pencil', 12.9, 1),
          line(apples, 'G0005', '红富士苹果', 'nutrition', 12.5, 1),
          line(clip, 'G0007', '回形针', 'attach', 0.29, 1),
          line(notebook, 'G0002', '线圈笔记本 A5', 'book', 12, 1),
        ],
        add: takeLine,
      },
    },
  }
}

function takeOrder(order: Row, ask: Ask) {
  order.order_code ||= `M${Date.now()}${order.id}`
  const merchants = String(order.merchant_code)
    .split(',')
    .map((code) => merchantOf(ask.school, code))
    .filter((merchant) => !!merchant)
  const closed = merchants.find(({ merchant_state }) => merchant_state !== '正常')
  if (closed) throw new Refusal(`${closed.merchant_name}已经${closed.merchant_state}`)
  if (merchants.length) order.merchant_name = merchants.map(({ merchant_name }) => merchant_name).join()

  spendPacket(ask, order.kd_discount_amount, ({ general_use }) => general_use === '是')
  if (order.is_parent === '是') return
  spendPacket(ask, order.discount_amount, ({ merchant_code }) => merchant_code === order.merchant_code)
}

/** An order names only the amount that was taken off, so the red packet is found by its face value. */
function spendPacket({ school, user }: Ask, amount: unknown, fits: (packet: Row) => boolean) {
  if (!Number(amount)) return
  const packets = usablePacketsOf(school, user.user_number).filter(fits)
  const packet = packets.find(({ face_value }) => Number(face_value) === Number(amount))
  if (!packet) throw new Refusal('红包已使用或已过期')
  packet.used_flag = '是'
}

function takeLine(line: Row, { school }: Ask) {
  line.order_details_code = `${line.order_code}-${line.id}`
  const goods = goodsOf(school, line.goods_code)
  if (!goods) return
  const stock = Number(variantOf(school, line)!.supply_number)
  if (Number(line.number) > stock) throw new Refusal(`${goods.goods_name}库存不足`)
  Object.assign(line, { merchant_code: goods.merchant_code, main_pictures: goods.main_pictures })
}

function shopOrder(create_user: string, amount: number, order_details: string): Row {
  return {
    order_code: `M2024${create_user}${Math.round(amount * 100)}`,
    merchant_code: 'M3001',
    merchant_name: '校园超市',
    order_details,
    order_status: '待付款',
    pay_method: '在线支付',
    total_amount: amount,
    order_amount: amount,
    is_parent: '否',
    create_user,
    create_time: day(0, '09:40'),
  }
}

function line(order: Row, goods_code: string, goods_name: string, icon: Icon, price: number, number: number) {
  const { order_code, merchant_code, create_user, create_time } = order
  return {
    ...{ order_code, merchant_code, create_user, create_time, goods_code, goods_name, number },
    order_details_code: `${order_code}-${goods_code}`,
    main_pictures: picture(icon),
    goods_type: '商品',
    goods_price: price,
    goods_amount: price.toFixed(2),
    total_amount: (price * number).toFixed(2),
    delivery_mode: '配送',
  }
}
