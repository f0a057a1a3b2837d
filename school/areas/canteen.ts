// The dining halls' stalls with their dishes, flavours and comments. A stall's number is its owner's user number.
import { day, menu, numbered, picture, Refusal, type Area, type Ask } from '../area'
import { dishOf, stallOf } from '../canteen'
import type { Icon } from '../pictures'
import type { Row } from '../query'
import { portraitOf, students } from './accounts'

const stalls: [uid: string, name: string, type: string, icon: Icon, hall: string, state?: string][] = [
  ['M3001', '一食堂面馆', '米粉面', 'restaurant', '一食堂'],
  ['M3201', '川味小炒', '炒菜', 'flame', '一食堂'],
  ['M3202', '老张盖浇饭', '盖浇饭', 'fastFood', '二食堂'],
  ['M3203', '早点铺', '包子粥', 'egg', '二食堂'],
  ['M3204', '海边食光', '特色美食', 'fish', '二食堂', '停止'],
]
const forOwners = { sys_name: 'REAR' as const, for: stalls.map(([uid]) => uid) }

type Dish = [stall: string, type: string, name: string, price: number, icon: Icon, more?: Row]

const noodles = `鸡蛋炒面 青菜炒面 肉丝炒面 牛肉炒面 香菇炒面 三鲜炒面 海鲜炒面 黑椒炒面 孜然炒面
  番茄炒面 豆芽炒面 什锦炒面`.split(/\s+/)

const dishes: Dish[] = [
  ['M3001', '汤面', '红烧牛肉面', 12, 'restaurant', { dish_old_price: 14, file_url: 'F-noodles' }],
  ['M3001', '汤面', '番茄鸡蛋面', 9, 'egg'],
  ['M3001', '汤面', '雪菜肉丝面', 10, 'leaf', { supply_state: '下架' }],
  ['M3001', '小菜', '卤蛋', 1.5, 'egg', { dish_company: '个', mixed_coefficient: '0.2', make_time: 1 }],
  ['M3001', '饮品', '豆浆', 2, 'cafe', { dish_company: '杯', packing_charge: 0.5, supply_time: '早餐' }],
  ['M3201', '热菜', '宫保鸡丁', 13, 'flame', { mixed_coefficient: '0.5' }],
  ['M3201', '热菜', '麻婆豆腐', 8, 'nutrition', { mixed_coefficient: '0.5', dish_pictures: null }],
  ['M3202', '盖饭', '土豆牛肉饭', 15, 'fastFood', { supply_time: '晚餐' }],
  ['M3203', '包子', '小笼包', 6, 'pizza', { dish_company: '笼', supply_time: '早餐' }],
  ...noodles.map((name, index): Dish => ['M3001', '炒面', name, 11.5 + index / 2, 'restaurant']),
]

const comments: [order_no: string, user: string, score: number, text: string, more?: Row][] = [
  ['C20230901', 'S2004', 5, '牛肉给得足，汤很香。', { h_comment: '谢谢同学，欢迎再来！' }],
  ['C20230902', 'S2003', 3.5, '面有点软，\n希望能少煮半分钟。', { is_anonymous: '是' }],
]

export default (): Area => ({
  services: {
    // The app asks for no order, so the dishes stand as their stall has numbered them, and those without a number last.
    srv_rear_order_merchant_dishes({ school }) {
      const place = ({ dish_seq }: Row) => Number(dish_seq || 1e9)
      school.store.rows('srv_rear_order_merchant_dishes').sort((one, other) => place(one) - place(other))
      return undefined
    },
  },

  tables: {
    srv_rear_order_merchant_info: {
      rows: stalls.map(([uid, merchant_name, merchant_type, icon, hall, state], index) => ({
        ...{ uid, merchant_no: uid, merchant_name, merchant_type },
        merchant_state: state ?? '正常',
        merchant_pictures: picture(icon, index),
        dining_hall_no: hall,
        dining_hall_type: '普通',
        dining_hall_state: '正常',
        can_make_number: 6,
        merchant_position: `${index + 1}号窗口`,
        merchant_address: `${hall}一层`,
        merchant_description: '<p>现点现做，<b>每天 6:30 至 20:00</b> 营业。</p>',
        ...{ health_score: 4.8, speed_score: 4.5, service_score: 4.7 },
        create_time: day(-100 - index, '08:00'),
      })),
    },

    srv_rear_order_merchant_dishes: {
      rows: dishes.map(([merchant_no, dish_type, dish_name, dish_price, icon, more], index) => ({
        ...{ dish_no: numbered('CY', index + 1), merchant_no, dish_type, dish_name, dish_price },
        dish_old_price: dish_price + 1,
        dish_pictures: picture(icon, index),
        dish_company: '份',
        dish_seq: index + 1,
        dish_score: 4.5,
        dish_introduction: `${dish_name}，当天采购，当天制作。`,
        week_count: Math.max(120 - 11 * index, 3),
        ...{ make_time: 5, shelf_life: 30, make_number: 4, packing_charge: 1, mixed_coefficient: '1.0' },
        supply_time: '午餐',
        supply_state: '上架',
        create_time: day(-60 + index, '08:00'),
        ...more,
      })),
      add(row, ask) {
        mustOwn(row.merchant_no, ask)
        Object.assign(row, { dish_no: numbered('CY', row.id), dish_score: 0, week_count: 0 })
      },
    },

    srv_rear_order_merchant_dishes_flavor: {
      rows: ['微辣', '加香菜', '不要葱'].map((flavor_name, index) => ({
        flavor_no: numbered('KW', index + 1),
        flavor_name,
        dish_no: 'CY0001',
        merchant_no: 'M3001',
      })),
      add(row, ask) {
        const merchant_no = dishOf(ask.school, row.dish_no)?.merchant_no
        mustOwn(merchant_no, ask)
        Object.assign(row, { flavor_no: numbered('KW', row.id), merchant_no })
      },
    },

    srv_rear_order_merchant_dish_evaluated: {
      people: ['create_user'],
      scoreOf: 'order_detail_id',
      rows: comments.map(([order_no, create_user, dish_score, dish_comment, more], index) => ({
        ...{ order_no, create_user, dish_score, dish_comment },
        ...{ merchant_no: 'M3001', merchant_name: '一食堂面馆', dish_no: 'CY0001', dish_name: '红烧牛肉面' },
        ...signature(...authorOf(create_user), more?.is_anonymous),
        is_anonymous: '否',
        h_comment: null,
        create_time: day(-3 - index, '12:40'),
        ...more,
      })),
      add(row, { school, user }) {
        const order = school.store
          .rows('srv_rear_order_info_basic')
          .find(({ order_no }) => order_no === row.order_no)
        if (!order || order.create_user !== user.user_number) throw new Refusal('只能评价自己的订单')
        if (['待付款', '关闭'].includes(String(order.order_status)))
          throw new Refusal(`订单状态:${order.order_status}`)
        const isOrdered = ({ id, order_no, dish_no }: Row) =>
          String(id) === String(row.order_detail_id) && order_no === row.order_no && dish_no === row.dish_no
        if (!school.store.rows('srv_rear_order_info_details').some(isOrdered))
          throw new Refusal('订单中没有该菜肴')
        row.merchant_no = order.merchant_no
        Object.assign(row, signature(user.real_name, user.photo_url, row.is_anonymous), { h_comment: null })
        row.merchant_name = stallOf(school, row.merchant_no)?.merchant_name
        row.dish_name = dishOf(school, row.dish_no)?.dish_name
      },
    },

    srv_rear_order_user_evaluated: {
      rows: [{ order_no: 'C20230901', comment: '谢谢同学，欢迎再来！', user_number: 'M3001' }],
      add({ order_no, dish_no, comment }, ask) {
        const answered = ask.school.store
          .rows('srv_rear_order_merchant_dish_evaluated')
          .filter((row) => row.order_no === order_no && (!dish_no || row.dish_no === dish_no))
        mustOwn(answered[0]?.merchant_no, ask)
        for (const row of answered) row.h_comment = comment
      },
    },

    srv_qvfile_service: [1, 2].map((variant) => ({
      file_no: 'F-noodles',
      src_name: `牛肉面${variant}.png`,
      fileurl: picture('restaurant', variant),
      create_user: 'M3001',
    })),

    userMenuService: [
      menu('餐厅', 'merchantList', 'restaurant', { sys_name: 'REAR', app_seq: 4 }),
      menu('餐厅商户', 'merchantDishesTabs', 'storefront', { ...forOwners, app_seq: 2 }),
      menu('餐厅订单管理', 'orderInfoBasicList', 'clipboard', { ...forOwners, app_seq: 3 }),
      menu('添加菜肴', 'merchantDishesAdd', 'addCircle', { ...forOwners, app_seq: 610 }),
      menu('菜品评论', 'userEvaluatedList', 'chatbubbles', { ...forOwners, app_seq: 3 }),
      menu('菜单管理', 'merchantDishesList', 'book', { ...forOwners, app_seq: 610 }),
      menu('档口详情', 'merchantDetail', 'informationCircle', { ...forOwners, app_seq: 611 }),
      menu('档口编辑', 'merchantUpdate', 'create', { ...forOwners, app_seq: 612 }),
      menu('菜肴销量', 'BusSummaryPage', 'pieChart', { ...forOwners, app_seq: 613 }),
      menu('餐厅退单管理', 'chargebackInfoBasicList', 'removeCircle', { ...forOwners, app_seq: 614 }),
    ],
  },
})

function authorOf(user_number: string): [name: string, img_no: string] {
  const [, name] = students.find(([number]) => number === user_number)!
  return [name, portraitOf(name)]
}

/** Returns the author's columns of a comment, which name nobody if it is anonymous. */
function signature(name: unknown, img_no: unknown, is_anonymous: unknown): Row {
  const nickname = is_anonymous === '是' ? '匿名' : name
  return { nickname, h_nickname: nickname, img_no: is_anonymous === '是' ? null : img_no }
}

function mustOwn(merchant_no: unknown, { school, user }: Ask) {
  if (merchant_no !== user.user_number || !stallOf(school, merchant_no))
    throw new Refusal('只能管理自己的档口')
}
