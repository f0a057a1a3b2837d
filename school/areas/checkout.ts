// The checkout: the cart, addresses, depots and red packets (coupons).
import { day, menu, numbered, Refusal, valueOf, type Area, type Ask } from '../area'
import { goodsOf, merchantOf, packChargeOf, usablePacketsOf, variantOf } from '../mall'
import { page, type Row } from '../query'
import { kindOf } from '../store'

const cart = 'srv_rear_mall_cart_info'

const regions = [
  { regional_code: 'R01', parent_name: '东校区', regional_name: '教工公寓', regional_build_code: 'JG' },
  { regional_code: 'R02', parent_name: '东校区', regional_name: '行政楼', regional_build_code: 'XZ' },
  { regional_code: 'R03', parent_name: '西校区', regional_name: '1号楼', regional_build_code: 'X1' },
  { regional_code: 'R04', parent_name: '西校区', regional_name: '3号楼', regional_build_code: 'X3' },
]

export default (): Area => {
  const coupons = {
    shop: coupon(1, '开学季', '满50减5', 5, { merchant_code: 'M3001', use_option_start: 50 }),
    fruit: coupon(2, '鲜果节', '满20减2', 2, { merchant_code: 'M3102', use_option_start: 20 }),
    platform: coupon(3, '校庆红包', '全场立减3元', 3, { general_use: '是' }),
    gift: coupon(4, '下单有礼', '下单赠3元红包', 3, { merchant_code: 'M3001', present_flag: 1 }),
  }
  const offers = Object.values(coupons).filter(({ merchant_code }) => merchant_code)
  const grant = (pickup_user: string, packet: Row, more?: Row) => ({
    ...packet,
    ...{ pickup_user, used_flag: '否', is_expired: '否', is_new: '否', create_time: day(-3, '10:00') },
    ...more,
  })
  const past = { is_expired: '是', begin_time: day(-90, '00:00'), end_time: day(-60, '23:59') }

  return {
    tables: {
      userMenuService: [
        menu('购物车', 'cartInfo', 'cart', { sys_name: 'REAR', app_seq: 642 }),
        menu('地址管理', 'addressInfoList', 'location', { sys_name: 'REAR', app_seq: 643 }),
        menu('我的红包', 'couponInfoList', 'gift', { sys_name: 'REAR', app_seq: 644 }),
      ],
      [cart]: [],

      srv_rear_mall_delivery_region_set: structuredClone(regions),
      srv_rear_mall_delivery_address: {
        rows: [
          address('S2001', '张三', '13800002001', regions[2]!, '301室'),
          address('S2002', '李娜', '13800002002', regions[3]!, '205室'),
          address('T1002', '李四', '13800000002', regions[1]!, '后勤处 112室'),
        ],
        add: (row) => void Object.assign(row, regionOf(row)),
        update: (_, changes) => void Object.assign(changes, regionOf(changes)),
      },
      srv_rear_mall_depot_address: [
        { depot_code: 'D01', depot_name: '商业街自提点', address: '生活区商业街1号 校园超市服务台' },
        { depot_code: 'D02', depot_name: '西校区驿站', address: '西校区3号楼一层' },
      ].map((row, index) => ({ ...row, warehouse_name: '校内仓', create_time: day(-200 - index, '09:00') })),

      srv_rear_mall_coupon_grant: {
        rows: [
          grant('T1001', coupons.shop, { is_new: '是' }),
          grant('T1001', coupons.fruit),
          grant('T1001', coupons.platform),
          grant('T1001', coupons.gift, { used_flag: '是' }),
          grant('T1001', coupons.fruit, past),
          grant('S2001', coupons.shop),
          grant('S2001', coupons.fruit),
        ].map((row, index) => ({ ...row, coupon_serial_no: numbered('HB', index + 1) })),
        add(row, { school, user }, { parent }) {
          const granted = school.store.rows('srv_rear_mall_coupon_grant')
          // A row with a number is no gift, but a packet with which the buyer pays. It replaces the row of that packet.
          const own = granted.findIndex(
            ({ coupon_serial_no, pickup_user }) =>
              coupon_serial_no === row.coupon_serial_no && pickup_user === user.user_number,
          )
          if (own >= 0) return void Object.assign(row, granted.splice(own, 1)[0])
          const isGift = (packet: Row) => packet.coupon_code === row.coupon_code && packet.present_flag
          const packet = offers.find(isGift)
          const isFromShop = packet?.merchant_code === parent?.row.merchant_code
          const isSecond = granted.some(
            (one) => one.order_code === row.order_code && one.used_flag === '待付款',
          )
          if (!packet || !isFromShop || isSecond) throw new Refusal('该订单不赠送此红包')
          Object.assign(row, packet, {
            pickup_user: user.user_number,
            gift_of: row.order_code, // `order_code` changes when the packet is spent
            coupon_serial_no: numbered('HB', row.id),
            used_flag: '待付款', // usable once the order is paid
            is_expired: '否',
            is_new: '是',
          })
        },
      },
      srv_rear_mall_goods_detail_coupon: ({ query }) =>
        offers.map((offer) => ({
          merchant_code: offer.merchant_code,
          goods_code: valueOf(query, 'goods_code'),
          title: offer.present_flag ? '满赠' : '满减',
          activit_name: `${offer.activit_name} ${offer.coupon_name}`,
          activit_begin_time: offer.begin_time,
          activit_end_time: offer.end_time,
        })),
      srv_rear_mall_goods_activities: Object.values(coupons).map(({ activit_code, merchant_code }) => ({
        activit_code,
        merchant_code,
        range_of_activity: merchant_code ? '全部商品' : '部分商品',
      })),
    },

    // Plain tables are not enough: one condition may hold several goods or merchants, separated by commas.
    services: {
      [cart]: (ask) => {
        if (kindOf(ask.query) === 'add') return addToCart(ask)
        followCatalogue(ask)
        return undefined
      },
      srv_rear_mall_cart_info_list: (ask) => page(cartByMerchant(ask), ask.query),
      srv_rear_mall_coupon_eshop: ({ query }) => ({
        data: offers
          .filter((offer) => offer.merchant_code === valueOf(query, 'merchant_code'))
          .filter(() => valueOf(query, 'goods_code'))
          .map((offer) => ({ present_flag: 3, ...offer, description: offer.coupon_name })),
      }),
      srv_rear_mall_user_coupon: ({ query, school, user }) => ({
        data: usablePacketsOf(school, user.user_number)
          .filter((row) => row.general_use === valueOf(query, 'general_use'))
          .filter((row) => row.general_use === '是' || row.merchant_code === valueOf(query, 'merchant_code'))
          .map(({ present_flag: _, ...packet }) => packet),
      }),
    },
  }
}

/**
 * Adds goods to the cart, and returns the id of their line as `resultCode`. Equal goods share a line, except if they
 * are bought at once ("立即购买").
 */
function addToCart(ask: Ask): Row {
  const { school, user, data } = ask
  const goods = goodsOf(school, data.goods_code)
  if (goods?.supply_state !== '上架') throw new Refusal('商品不存在或已下架')
  if (goods.merchant_state !== '正常') throw new Refusal(`商家已经${goods.merchant_state}`)
  const isSame = (row: Row) =>
    row.create_user === user.user_number &&
    ['type', 'goods_code', 'property_name'].every((column) => row[column] === data[column])
  const same = data.type === '添加购物车' && school.store.rows(cart).find(isSame)
  if (same) same.number = Number(same.number) + Number(data.number)
  const line = same || school.store.add(cart, { ...data, is_choose: false }, ask)
  return { resultCode: line.id, resultMessage: '添加成功' }
}

/** Updates the cart lines to the current prices and stock. */
function followCatalogue({ school }: Ask) {
  const columns = `goods_name merchant_code main_pictures price old_price supply_number delivery_mode
    goods_company pack_charge mixed_coefficient weight`.split(/\s+/)
  for (const line of school.store.rows(cart)) {
    const goods = { ...goodsOf(school, line.goods_code), ...variantOf(school, line) }
    for (const column of columns) line[column] = goods[column]
    line.dish_company = goods.goods_company
  }
}

/** Returns one row for each merchant in the user's cart, or in the lines that a checkout names by `cart_id`. */
function cartByMerchant(ask: Ask): Row[] {
  const { school, query, user } = ask
  followCatalogue(ask)
  const ids = valueOf(query, 'cart_id')?.toString().split(',')
  const own = school.store
    .rows(cart)
    .filter((row) => row.create_user === user.user_number)
    .filter((row) => (ids ? ids.includes(String(row.id)) : row.type === '添加购物车'))

  return [...new Set(own.map((row) => row.merchant_code))].map((merchant_code) => {
    const { merchant_name, merchant_state, delivery_fee } = merchantOf(school, merchant_code)!
    const lines = own.filter((row) => row.merchant_code === merchant_code)
    return {
      ...{ merchant_code, merchant_name, merchant_state, delivery_fee },
      cart_id: lines.map(({ id }) => id).join(),
      is_choose: Number(lines.every((row) => row.is_choose)),
      total_amount: totalOf(lines, 'price'),
      weight: totalOf(lines, 'weight'),
      pack_charge: packChargeOf(lines),
    }
  })
}

function totalOf(lines: Row[], column: string): number {
  const total = lines.reduce((sum, line) => sum + Number(line[column]) * Number(line.number), 0)
  return Math.round(total * 100) / 100
}

function coupon(
  number: number,
  activit_name: string,
  coupon_name: string,
  face_value: number,
  more: Row,
): Row {
  return {
    ...{ activit_name, coupon_name, face_value },
    activit_code: numbered('A', number),
    coupon_code: numbered('C', number),
    preferential_type: '满减',
    general_use: '否',
    use_option_start: 10,
    use_option_end: 9999,
    begin_time: day(-7, '00:00'),
    end_time: day(30, '23:59'),
    ...more,
  }
}

function address(create_user: string, receive_name: string, contact_way: string, region: Row, room: string) {
  const made = { create_user, create_time: day(-20, '12:00'), is_default: '是' }
  return { ...made, receive_name, contact_way, ...region, delivery_address: room }
}

/** Returns the columns that an address takes from its region. */
function regionOf({ regional_code }: Row): Row {
  const { parent_name, regional_build_code } =
    regions.find((row) => row.regional_code === regional_code) ?? {}
  return parent_name ? { parent_name, regional_build_code } : {}
}
