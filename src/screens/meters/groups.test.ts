import { expect, it } from 'vitest'
import type { Value } from '../../backend/tables'
import { monthsOfReadings, monthsOfUses, roomsOf } from './groups'
import { moneyLeft, quantityLeft } from './kinds'

const on = (day: string, columns = {}) => ({ read_time: `2018-${day} 08:00:00`, ...columns })

it.each([
  ['冷水表', { amount: 12.5, price: '3' }, '37.50', '12.50'],
  ['冷水表', { price: 3 }, '0.00', '0.00'],
  ['电表', { balance: 30, price: 0.6 }, '30.00', '50.00'],
  ['电表', { balance: 30, price: 0 }, '30.00', '0.00'],
  ['电表', { balance: '1,250.50', price: '0.50' }, '1250.50', '2501.00'],
  ['热水表', { balance: '7.5元', price: null }, '7.50', '0.00'],
] as const)('%s %j has %s yuan and %s units left', (kind, meter, money, quantity) => {
  expect([moneyLeft(kind, meter), quantityLeft(kind, meter)]).toEqual([money, quantity])
})

it('starts a new group if a month appears again after another one', () => {
  const groups = monthsOfUses([on('03-01'), on('03-02'), on('02-28'), on('03-03'), { read_time: null }])
  expect(groups.map(({ month, itemList }) => [month, itemList.length])).toEqual([
    [3, 2],
    [2, 1],
    [3, 1],
    [NaN, 1],
  ])
})

it.each([
  [[110, 103.5, 100], [0.6, 0.6, 0.6], 10, 6, [6.5, 3.5, 0]],
  [[110, 100, 90], [0.6, 0.5, 0.5], 20, 12, [10, 10, 0]], // at the latest price
  [[null, '110', null, 100], [null, 0.6, null, 0.6], 10, 6, [0, 10, 0, 0]], // lost readings
  [[7, 3, 904, 900], [0.6, 0.6, 0.6, 0.6], 8, 4.8, [4, 0, 4, 0]], // a new meter
])(
  'the readings %j with the prices %j give a use of %d for %d yuan',
  (values, prices, usage, amount, used) => {
    const rows = values.map((active_degree, place) =>
      on(`03-0${9 - place}`, { active_degree, price: prices[place] }),
    )
    const [month] = monthsOfReadings(rows, 'active_degree')
    expect(month).toMatchObject({ year: 2018, use_total_amount: usage, use_total_acount: amount })
    expect(month!.itemList.map((line) => line.daily_consumption)).toEqual(used)
  },
)

it('computes the use since the previous reading, even if that is in another month or on the next page', () => {
  const rows = [
    on('03-02', { active_degree: 30 }),
    on('03-01', { active_degree: 24 }),
    on('02-28', { active_degree: 20 }),
    on('02-27', { active_degree: 18 }),
  ]
  const shown = (isComplete: boolean) =>
    monthsOfReadings(rows, 'active_degree', isComplete).map(({ month, isOpen, itemList }) => [
      month,
      isOpen,
      ...itemList.map((line) => line.daily_consumption),
    ])
  const march = [3, false, 6, 4]
  expect(shown(false)).toEqual([march, [2, true, 2]])
  expect(shown(true)).toEqual([march, [2, false, 2, 0]])
})

it("does not compute a use from another room's reading", () => {
  const rows = [
    on('03-03', { meter_no: 'E3205', active_degree: 5203 }),
    on('03-02', { meter_no: 'E3205', active_degree: 5200 }),
    on('03-01', { meter_no: 'E1301', active_degree: 1204 }),
  ]
  const [month] = monthsOfReadings(rows, 'active_degree')
  expect(month!.itemList.map((line) => line.daily_consumption)).toEqual([3, 0, 0])
})

it('adds up the amounts that were charged for hot water', () => {
  const [month] = monthsOfUses([
    on('03-02', { use_amount: '30', unit_price: 0.025, use_money: 0.8 }),
    on('03-01', { use_amount: 20, unit_price: 0.025, use_money: 0.6 }),
  ])
  expect(month).toMatchObject({ use_total_amount: 50, use_total_acount: 1.4 })
})

it('adds up consecutive payments for a room and keeps their order', () => {
  const paid = (dormitory_name: string, recharge_amonut: Value) => ({ dormitory_name, recharge_amonut })
  const rooms = roomsOf([paid('205', 50), paid('205', '20.5'), paid('206', null), paid('205', 10)])
  expect(rooms.map((room) => room.total_amonut)).toEqual([70.5, 0, 10])
  expect(rooms[0]!.itemList.map((line) => line.recharge_amonut)).toEqual([50, '20.5'])
})
