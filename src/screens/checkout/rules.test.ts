import { expect, it } from 'vitest'
import { giftOf, noDiscount, offeredAt } from './discounts'
import { goodsListFor } from './packetScope'
import { countPackCharge, getSumMoney, groupOf, lineOf, totalOf } from './prices'
import { defaultDelivery, nextDelivery } from './slots'

it.each([
  ['06:30:00', '2018-03-31', '09:00-11:00'],
  ['10:59:59', '2018-03-31', '11:00-13:00'],
  ['11:00:00', '2018-03-31', '13:00-15:00'],
  ['21:00:00', '2018-03-31', '21:00-23:00'],
  ['21:00:01', '2018-04-01', '09:00-11:00'],
])('an order at %s is delivered on %s, %s', (time, delivery_date, delivery_time) => {
  expect(defaultDelivery(new Date(`2018-03-31T${time}`))).toEqual({ delivery_date, delivery_time })
})

it.each([
  ['08:00:00', '21:00-23:00', '2018-03-31'],
  ['10:59:59', '09:00-11:00', '2018-03-31'],
  ['11:00:00', '09:00-11:00', '2018-04-01'],
  ['15:30:00', '13:00-15:00', '2018-04-01'],
  ['23:30:00', '21:00-23:00', '2018-04-01'],
])('at %s, the delivery slot %s is for the day %s', (time, slot, day) => {
  expect(nextDelivery(slot, new Date(`2018-03-31T${time}`)).delivery_date).toBe(day)
})

it.each([
  ['自取,堂食', '商品', '堂食', ['自取', '堂食']],
  [null, '餐饮', '配送', ['配送', '自取', '堂食']],
  ['', '商品', '配送', ['配送', '自取']],
  ['邮寄', '商品', '邮寄', []],
])('goods with modes "%s" and type %s start with mode %s', (allowed, goods_type, delivery_mode, modes) => {
  expect(lineOf({ delivery_mode: allowed, goods_type })).toMatchObject({ delivery_mode, modes })
})

it.each([
  [
    4,
    [
      [1, 0.5, 1],
      ['1', 0.3, 2],
      [2, 0.25, 2],
    ],
  ],
  [7, [[1, 0.28, 25]]],
  [
    0,
    [
      [null, 1, 2],
      [3, null, 2],
    ],
  ],
])('packaging costs %d yuan for lines with [charge, coefficient, quantity] = %j', (charge, lines) => {
  const rows = lines.map(([pack_charge, mixed_coefficient, number]) => ({
    pack_charge,
    mixed_coefficient,
    number,
  }))
  expect(countPackCharge(rows)).toBe(charge)
})

/** The server's pack charge is higher than the one calculated by the app, so that a test can tell them apart. */
function groupFor(delivery_mode: string, number = 3) {
  const line = lineOf({ delivery_mode, price: 10, number: 3, pack_charge: 1, mixed_coefficient: 0.5 })
  const subCh = [{ ...line, number }]
  return { ...groupOf({ total_amount: 30, delivery_fee: 4, pack_charge: 3 }), subCh }
}

it.each([
  ['配送', '37.00', '46.00'],
  ['自取', '33.00', '42.00'],
  ['堂食', '30.00', '40.00'],
])('goods with the delivery mode %s cost %s, and %s with one more piece', (mode, asInCart, more) => {
  expect([totalOf(groupFor(mode)), totalOf(groupFor(mode, 4))]).toEqual([asInCart, more])
})

const packet = (preferential_type: string, face_value: number) => ({
  preferential_type,
  face_value,
  coupon_serial_no: 'H1',
})

it.each([
  [packet('满减', 5), '32.00', '32.00'],
  [packet('优惠券', 5), '37.00', '32.00'],
  [packet('满用', 50), '0.00', '0.00'],
  [giftOf({ face_value: 5 }), '37.00', '37.00'],
  [noDiscount, '37.00', '37.00'],
])('discount %j: total %s if for one merchant, %s if for the whole order', (choice, ofMerchant, ofOrder) => {
  const group = groupFor('配送')
  expect([totalOf({ ...group, picked: choice }), getSumMoney([group], choice).sumModel]).toEqual([
    ofMerchant,
    ofOrder,
  ])
})

it.each([
  [49.99, 99, 0],
  [50, 10, 1],
  [50, null, 0],
])('at %d yuan, a red packet for 50 to %s yuan is offered %d times', (total, use_option_end, count) => {
  expect(offeredAt(total, [{ use_option_start: '50', use_option_end }])).toHaveLength(count)
})

it.each([
  [['全部商品', '部分商品'], { screen: 'goodsInfoNottopList', params: { merchant_code: 'M1' } }],
  [['部分商品', '全部商品'], { screen: 'goodsInfo', params: { merchant_code: 'M1' } }],
  [['部分商品'], { screen: 'goodsInfoNottopList', params: {} }],
  [['其他'], undefined],
])('a red packet with the scopes %j opens the goods list %j', (ranges, link) => {
  const scopes = ranges.map((range_of_activity) => ({
    activit_code: 'A1',
    merchant_code: 'M1',
    range_of_activity,
  }))
  expect(goodsListFor({ activit_code: 'A1', scopes })).toEqual(link)
})
