import { expect, it } from 'vitest'
import { buttonsOfGroup, buttonsOfLine, buttonsOfOrder, linesOfGroup, timeStamp } from './rules'

it.each([
  [45, '45秒'],
  ['60.9', '60秒'],
  [61, '1分1秒'],
  [3599, '59分59秒'],
  [3600, '60分0秒'],
  [3660, '1小时1分'],
  [86400, '24小时0分'],
  [90000, '1天1小时'],
  [null, ''],
])('%s seconds are shown as "%s"', (seconds, text) => {
  expect(timeStamp(seconds)).toBe(text)
})

it.each([
  ['待付款', 'P1', '', ['caOrderTip', 'payItem']],
  ['关闭', 'P1', '', []],
  ['准备中', '', '', []],
  ['已发货', 'P1', '', ['orderDetailsParcelList']],
  ['部分发货', 'P1', '待自取', ['orderDetailsZiquList']],
  ['待评价', 'P1', '', ['orderDetailsParcelList', 'GoodsAppraise']],
])(
  'an order that is %s, with parcel "%s" and pick-up "%s", offers %j',
  (order_status, parcel_code, dzq, buttons) => {
    expect(buttonsOfOrder({ order_status, parcel_code, dzq })).toEqual(buttons)
  },
)

it.each([
  ['待付款', { state: '准备中' }, []],
  ['关闭', { state: '待取货' }, []],
  ['准备中', { state: '准备中', back_state: null }, ['orderServiceAdd', 'upOutOrItem']],
  ['准备中', { state: '准备中', back_state: '待退款' }, []],
  ['准备中', { state: '准备中', goods_type: '赠品' }, []],
  ['准备中', { state: '待取货', goods_type: '赠品' }, ['zuoItem']],
  ['准备中', { state: '待取货', back_state: '未退货' }, ['orderServiceAdd', 'zuoItem']],
  ['准备中', { state: '待取货', back_state: '已签收' }, ['orderServiceAdd']],
  ['准备中', { state: '待取货', back_state: '被拒绝' }, ['zuoItem']],
  ['准备中', { state: '待取货', back_state: '待审核' }, []],
  ['准备中', { state: '待取货', back_state: '退款完成' }, []],
])('in an order that is %s the line %j offers %j', (order_status, line, buttons) => {
  expect(buttonsOfLine({ order_status }, line)).toEqual(buttons)
})

it.each([
  ['准备中', null, '配送', [], ['parcel_code isnull', 'state eq 准备中']],
  ['待自取', null, '自取', ['orderBasicDetail'], ['state eq 待取货', 'delivery_mode eq 自取']],
  ['配货中', 'P1', '配货中', [], ['parcel_code eq P1']],
  ['配送中', 'P1', '配送', ['LogisticNode', 'receive'], ['parcel_code eq P1']],
  ['完成', 'P1', '配送', ['LogisticNode', 'finished'], ['parcel_code eq P1']],
])(
  'a delivery group in the state %s, with the parcel %s and the mode %s, has the buttons %j and the lines %j',
  (delivery_state, parcel_code, delivery_mode, buttons, lines) => {
    const group = { delivery_state, parcel_code, delivery_mode }
    expect(buttonsOfGroup(group)).toEqual(buttons)
    expect(linesOfGroup(group).map((condition) => Object.values(condition!).join(' '))).toEqual(lines)
  },
)
