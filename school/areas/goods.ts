// The shop's catalogue: merchants, categories, goods with their properties, and the stock.
import { day, menu, numbered, picture, Refusal, type Area, type Ask } from '../area'
import { goodsOf, merchantOrdersOf, variantOf } from '../mall'
import type { Icon } from '../pictures'
import type { Row } from '../query'
import type { School } from '../school'
import { portraitOf } from './accounts'

const merchants = [
  merchant('M3001', '校园超市', '超市', '生活区商业街1号', 'storefront', { merchant_uid: 'M3001' }),
  merchant('M3102', '鲜果小站', '超市', '二食堂东侧', 'nutrition'),
  merchant('M3103', '拾光咖啡', '餐饮', '图书馆一层', 'cafe'),
  merchant('M3104', '麦香烘焙', '餐饮', '生活区商业街6号', 'pizza', {
    merchant_state: '打烊',
    ...{ room_no: 'SY-102', room_name: '商业街102' },
  }),
]

const types = ['饮料类', '新鲜水果', '文具用品', '休闲零食', '服饰文创', '日用百货', '咖啡烘焙']

const shirts: [colour: string, size: string, price: number, stock: number][] = [
  ['红', 'S', 39, 8],
  ['红', 'M', 39, 3],
  ['红白', 'M', 45, 5],
  ['红白', 'L', 45, 0],
  ['藏青', 'M', 42, 12],
  ['藏青', 'L', 42, 6],
]

const lattes: [size: string, price: number][] = [
  ['中杯', 15],
  ['大杯', 18],
]

const meal = { goods_type: '餐饮', delivery_mode: '配送,自取,堂食', pack_charge: 1, mixed_coefficient: 0.5 }
const fruit = { pack_charge: 1, mixed_coefficient: 0.25, weight: 0.5 }

const goods = (
  [
    ['M3001', '服饰文创', '校庆纪念T恤', 'shirt', 39, '件', { ...ranged(39, 45, 10), supply_number: 34 }],
    ['M3001', '文具用品', '线圈笔记本 A5', 'book', 12, '本', { old_price: 15 }],
    ['M3001', '文具用品', '中性笔 0.5mm 12支装', 'pencil', 12.9, '盒'],
    ['M3001', '饮料类', '天然矿泉水 550ml', 'water', 2, '瓶', { weight: 0.55 }],
    ['M3001', '新鲜水果', '红富士苹果', 'nutrition', 12.5, '斤', fruit],
    ['M3001', '日用百货', '晴雨两用折叠伞', 'umbrella', 29.9, '把', { supply_number: 2 }],
    ['M3001', '文具用品', '回形针', 'attach', 0.29, '枚', { is_hot: '否' }],
    ['M3001', '休闲零食', '香草冰淇淋', 'iceCream', 6.5, '支', { delivery_mode: '自取' }],
    ['M3001', '日用百货', '护眼台灯', 'bulb', 59, '台', { supply_number: 0, is_hot: '否' }],
    ['M3102', '新鲜水果', '赣南脐橙', 'sunny', 8.8, '斤', { ...fruit, old_price: 10.8 }],
    ['M3102', '新鲜水果', '鲜切水果拼盘', 'flower', 16, '盒', fruit],
    ['M3102', '饮料类', '鲜榨橙汁', 'pint', 9.9, '杯', { pack_charge: 0.5, mixed_coefficient: 1 }],
    ['M3103', '咖啡烘焙', '燕麦拿铁', 'cafe', 15, '杯', { ...meal, ...ranged(15, 18, 0) }],
    ['M3103', '咖啡烘焙', '火腿芝士三明治', 'fastFood', 13.5, '份', meal],
    ['M3104', '咖啡烘焙', '玛格丽特披萨', 'pizza', 28, '份', meal],
  ] satisfies Offer[]
).map(goodsRow)

const [shirt, latte] = ['G0001', 'G0013']

const comments: [goods_code: string, nickname: string, goods_score: number, goods_comment: string][] = [
  [shirt, '李娜', 5, '纯棉的，很舒服，校徽绣得很精致。'],
  [shirt, '王浩', 4.5, '尺码标准，洗过不掉色。'],
  [shirt, '陈思雨', 4, '红白款好看，就是经常缺货。'],
  [shirt, '刘洋', 5, '下单一小时就送到宿舍了。'],
  ['G0002', '林小雅', 5, '纸张厚实，不洇墨。'],
  ['G0010', '李娜', 4.5, '汁多味甜。'],
]

export default (): Area => ({
  tables: {
    userMenuService: [
      menu('校园商城', 'goodsInfoNottopList', 'bagHandle', { sys_name: 'REAR', app_seq: 5 }),
      menu('热销产品', 'goodsHotInfo', 'flame', { sys_name: 'REAR', app_seq: 640 }),
      menu('更多商户', 'merchantInfoList', 'storefront', { sys_name: 'REAR', app_seq: 641 }),
      menu('商户信息', 'merchantInfoUpdate', 'business', { sys_name: 'REAR', app_seq: 3, for: ['M3001'] }),
    ],
    srv_sys_param: [{ param_no: 'online_supermarket', param_value: 'M3001' }],
    srv_asset_const_room_info: [
      { room_no: 'SY-101', room_name: '商业街101' },
      { room_no: 'SY-102', room_name: '商业街102' },
    ],

    srv_rear_mall_merchant_info: {
      rows: merchants.map((row, index) => ({ ...row, create_time: day(-301 - index, '09:00') })),
      update(row, changes, { school, user }) {
        if (row.merchant_uid !== user.user_number) throw new Refusal('您不是该商户的管理员')
        const { merchant_name, merchant_state } = { ...row, ...changes }
        for (const one of school.store.rows('srv_rear_mall_goods_info')) {
          if (one.merchant_code === row.merchant_code) Object.assign(one, { merchant_name, merchant_state })
        }
      },
    },
    srv_rear_mall_goods_type: types.map((type_name, index) => ({
      type_code: typeCode(type_name),
      type_name,
      parent_code: null,
      sales: 900 - index * 100,
      is_hot: index < 3 ? '是' : '否',
    })),
    srv_rear_mall_goods_info: structuredClone(goods),
    srv_qvfile_service: goods.flatMap(({ file_url, main_pictures }) =>
      [main_pictures, main_pictures.replace(/\d+(?=\.png)/, '21')].map((fileurl) => ({
        file_no: file_url,
        src_name: '商品图片.png',
        fileurl,
        create_user: 'T1002',
      })),
    ),

    srv_rear_mall_goods_property_config: [
      property(shirt, 1, '颜色', ['红', '红白', '藏青']),
      property(shirt, 2, '尺码', ['S', 'M', 'L']),
      property(latte, 1, '杯型', ['中杯', '大杯']),
    ],
    srv_rear_mall_goods_property: [
      ...shirts.map(([colour, size, price, supply_number]) => ({
        goods_code: shirt,
        property_name: `颜色:${colour},尺码:${size}`,
        price,
        old_price: price + 10,
        supply_number,
      })),
      ...lattes.map(([size, price]) => ({
        goods_code: latte,
        property_name: `杯型:${size}`,
        price,
        old_price: price,
        supply_number: 30,
      })),
    ],
    srv_rear_mall_evaluated_goods: comments.map(([goods_code, nickname, goods_score, goods_comment], at) => ({
      goods_code,
      nickname,
      goods_score,
      goods_comment,
      img_no: portraitOf(nickname),
      create_time: day(at - 12, '18:30'),
    })),
    srv_rear_mall_goods_supply_number: { rows: [], check: checkBuyer, add: moveStock },
  },
})

function orderOf({ order_id }: Row, school: School): Row {
  const order = school.store
    .rows('srv_rear_mall_order_basic')
    .find(({ id }) => String(id) === String(order_id))
  if (!order) throw new Refusal('订单不存在')
  return order
}

function checkBuyer(movement: Row, { school, user }: Ask) {
  if (orderOf(movement, school).create_user !== user.user_number) throw new Refusal('只能操作自己的订单')
}

/** Takes a paid order's goods out of the stock, or puts them back. Idempotent: a repeated movement has no effect. */
function moveStock(movement: Row, { school }: Ask) {
  const order = orderOf(movement, school)
  const isOut = movement.io_mode === '下单'
  if (isOut && order.pay_status !== '是') throw new Refusal('订单尚未支付')
  if (!isOut && order.order_status !== '关闭') throw new Refusal('订单没有取消')

  for (const part of merchantOrdersOf(school, order)) {
    if (!!part.is_booked_out === isOut || (!isOut && part.order_status !== '关闭')) continue
    part.is_booked_out = isOut
    const lines = school.store.rows('srv_rear_mall_order_details')
    for (const line of lines.filter((row) => row.order_code === part.order_code)) {
      for (const row of new Set([variantOf(school, line), goodsOf(school, line.goods_code)])) {
        if (row) row.supply_number = Number(row.supply_number) + (isOut ? -1 : 1) * Number(line.number)
      }
    }
  }
}

function merchant(code: string, name: string, type: string, address: string, icon: Icon, more?: Row) {
  return {
    merchant_code: code,
    merchant_name: name,
    merchant_type: type,
    merchant_classify: '混合商户',
    merchant_state: '正常',
    merchant_address: address,
    merchant_uid: 'T1002', // the logistics office runs the shops that have no manager of their own
    main_pictures: picture(icon, 2),
    delivery_fee: 2,
    business_begin_time: '2024-09-01 08:00:00',
    business_end_time: '2024-09-01 22:00:00',
    ...more,
  }
}

type Offer = [
  merchant: string,
  type: string,
  name: string,
  icon: Icon,
  price: number,
  unit: string,
  more?: Row,
]

function goodsRow([merchant_code, type, goods_name, icon, price, unit, more]: Offer, index: number) {
  const { merchant_name, merchant_state } = merchants.find((row) => row.merchant_code === merchant_code)!
  const goods_code = numbered('G', index + 1)
  const month_sales = 320 - ((index * 73) % 300)
  return {
    ...{ goods_code, goods_name, merchant_code, merchant_name, merchant_state },
    goods_type: '商品',
    goods_company: unit,
    type_code: typeCode(type),
    type_path: `-${typeCode(type)}-`,
    main_pictures: picture(icon, index),
    file_url: `F-${goods_code}`,
    introduction: `<p>${goods_name}，由${merchant_name}供货。</p><p>校内两小时送达，七天内可申请退换。</p>`,
    is_optional_property: '否',
    price,
    old_price: price,
    supply_state: '上架',
    supply_number: 50,
    is_hot: '是',
    month_sales,
    cumulative_sales: month_sales * 6,
    evaluated_count: [4, 1, 0, 0, 0, 0, 0, 0, 0, 1][index] ?? 0,
    red_name: { M3001: '满50减5,下单赠3元红包', M3102: '满20减2' }[merchant_code] ?? null,
    delivery_mode: '配送,自取',
    pack_charge: 0,
    mixed_coefficient: 0,
    weight: 0.2,
    ...more,
  }
}

/** Returns the price columns of goods with several variants. The old prices were higher by `reduction`. */
function ranged(min_price: number, max_price: number, reduction: number): Row {
  const [min_old_price, max_old_price] = [min_price + reduction, max_price + reduction]
  const old_price = min_old_price
  return { is_optional_property: '是', min_price, max_price, old_price, min_old_price, max_old_price }
}

function property(goods_code: string, serial: number, name: string, options: string[]): Row {
  return {
    goods_code,
    serial,
    property_config_code: `${goods_code}-${serial}`,
    property_config_name: name,
    value_list: JSON.stringify(options.map((option, index) => ({ serial: index + 1, option }))),
  }
}

function typeCode(name: string): string {
  return String(101 + types.indexOf(name))
}
