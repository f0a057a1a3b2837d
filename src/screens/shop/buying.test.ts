import { expect, it } from 'vitest'
import { noAnswerToRead, noAnswerToWrite } from '../../backend/writes'
import { fakeApp, hold, refusal, rows, settled } from '../../testing/fakeApp'
import type { AnswerTable } from '../../testing/fakeNetwork'
import { GoodsDetail } from './GoodsDetail'
import { GoodsPopover } from './GoodsPopover'

const cart = 'srv_rear_mall_cart_info'
const goods = { goods_code: 'G1', goods_type: '商品', merchant_code: 'M1' }
const options = JSON.stringify(['S', 'M', 'L'].map((option) => ({ option })))

function shop(changes?: AnswerTable) {
  return fakeApp({
    answer: {
      srv_rear_mall_goods_info_select: rows(goods),
      srv_rear_mall_goods_property_config_select: rows({ property_config_name: '尺码', value_list: options }),
      srv_rear_mall_goods_property_select: rows(
        { property_name: '尺码:S', supply_number: 3 },
        { property_name: '尺码:M', supply_number: '0' },
      ),
      [`${cart}_select`]: rows(),
      [cart]: { state: 'SUCCESS', resultCode: 41 },
      ...changes,
    },
  })
}

it.each([
  [{ state: 'SUCCESS', resultCode: 41 }, ['cartPayAdd', { cart_id: 41, updateNum: true }]],
  [refusal('已下架'), '已下架'],
  [undefined, noAnswerToWrite],
])('buying at once goes on only with a stored line: %j', async (answer, outcome) => {
  const { open, seen, written } = shop({ [cart]: answer })
  await (await open(GoodsDetail, goods)).rightgo()
  expect(written(cart)).toEqual([
    { goods_code: 'G1', number: 1, goods_type: '商品', property_name: null, type: '立即购买', remark: '' },
  ])
  expect(seen).toEqual([outcome])
})

it('no checkout opens for a buyer who has left before the answer', async () => {
  const { open, held, seen } = shop({ [cart]: hold })
  const screen = await open(GoodsDetail, goods)
  const buying = screen.rightgo()
  await settled()
  screen.end()
  await held[0]!.release({ state: 'SUCCESS', resultCode: 41 })
  await buying
  expect(seen).toEqual([])
})

it.each([
  { srv_rear_mall_goods_info_select: rows() },
  { srv_rear_mall_merchant_info_select: rows({ merchant_state: '打烊' }) },
])('nothing is bought with %j', async (changes) => {
  const { open, written } = shop(changes)
  const screen = await open(GoodsDetail, goods)
  await screen.addcart()
  await screen.rightgo()
  expect(written(cart)).toEqual([])
})

it.each([
  ['have arrived', 2],
  ['never arrived', 1],
])('a tap repeated after a lost answer counts once, when the goods %s', async (_, arrived) => {
  let number = 0
  let isCutOff = false
  const { open, toasts } = shop({
    // Equal goods add up in one line, whose id and time stay those of the first.
    [`${cart}_select`]: () => (isCutOff ? undefined : rows({ number, property_name: null })),
    [cart]: () => {
      isCutOff = tap === 2
      if (!isCutOff || arrived === 2) number++
      return isCutOff ? undefined : { state: 'SUCCESS', resultCode: 41 }
    },
  })
  const screen = await open(GoodsDetail, goods)
  let tap = 1
  await screen.addcart()
  tap = 2
  await screen.addcart()
  expect(number).toBe(arrived)
  tap = 3
  isCutOff = false
  await screen.addcart()
  expect(number).toBe(2)
  expect(toasts).toEqual(['宝贝在购物车等你哦！', '宝贝在购物车等你哦！'])
})

const closed = ['closed', 'GoodsPopover']

it.each([
  ['1', '', ['请选择尺码'], []],
  ['1', 'M', [closed, '宝贝在购物车等你哦！'], ['尺码:M']],
  ['0', 'M', ['抱歉没有库存啦！'], []],
  ['0', 'S', [closed, ['cartPayAdd', { cart_id: 41 }]], ['尺码:S']],
  ['1', 'SL', ['抱歉没有库存啦！'], []], // the earlier match must not be sold in place of L
])('the picker with outtype %s, after taps on "%s"', async (outtype, taps, outcome, variants) => {
  const { open, seen, written } = shop()
  const screen = await open(GoodsPopover, { data: { ...goods, outtype } })
  for (const option of taps) screen.selected(screen.choice.value!.properties[0]!, option)
  await screen.doneselect()
  expect([seen, written(cart).map((line) => line.property_name)]).toEqual([outcome, variants])
})

it.each(['srv_rear_mall_goods_property_config_select', 'srv_rear_mall_goods_property_select'])(
  'the picker writes nothing without %s, and calls nothing sold out',
  async (lost) => {
    const { open, seen, written } = shop({ [lost]: undefined })
    await (await open(GoodsPopover, { data: { ...goods, outtype: '1' } })).doneselect()
    expect([seen, written(cart)]).toEqual([[noAnswerToRead], []])
  },
)
