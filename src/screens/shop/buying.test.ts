import { expect, it, vi } from 'vitest'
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

const checkout = ['cartPayAdd', { cart_id: 41, updateNum: true }]
it.each([
  [{ state: 'SUCCESS', resultCode: 41 }, false, checkout],
  [refusal('已下架'), false, '已下架'],
  [undefined, false, '没有收到答复，请稍候再试'],
  [undefined, true, checkout],
])('"buy now" needs a stored cart line: response %j, found: %s', async (answer, isFound, outcome) => {
  const line = {
    goods_code: 'G1',
    number: 1,
    goods_type: '商品',
    property_name: null,
    type: '立即购买',
    remark: '',
  }
  const stored = { ...line, id: 41, create_time: new Date().toISOString() }
  const { open, seen, written } = shop({
    [cart]: answer,
    [`${cart}_select`]: isFound ? rows(stored) : rows(),
  })
  await (await open(GoodsDetail, goods)).rightgo()
  expect(written(cart)).toEqual([line])
  expect(seen).toEqual([outcome])
})

it('opens no checkout if the buyer left before the response', async () => {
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
])('allows no purchase if the server returns %j', async (changes) => {
  const { open, written } = shop(changes)
  const screen = await open(GoodsDetail, goods)
  await screen.addcart()
  await screen.rightgo()
  expect(written(cart)).toEqual([])
})

it('adds goods to the cart with one request, and asks before it repeats one without a response', async () => {
  const answers = [{ state: 'SUCCESS', resultCode: 41 }, undefined]
  const { app, open, asked, seen } = shop({ [cart]: () => answers.shift() })
  const openCart = vi.fn()
  app.events.subscribe('to_mall_cartInfolist_refresh', openCart)
  const screen = await open(GoodsDetail, goods)
  asked.length = 0
  for (let tap = 0; tap < 3; tap++) await screen.addcart()
  expect(asked.map(({ serviceName }) => serviceName)).toEqual([cart, cart, cart])
  expect(seen).toEqual([
    '宝贝在购物车等你哦！',
    noAnswerToWrite,
    expect.stringContaining('仍要再次提交吗'),
    noAnswerToWrite,
  ])
  expect(openCart).toHaveBeenCalledTimes(3) // the cart reloads even if there was no response

  Object.assign(screen.goods.value!, { goods_code: 'G2' })
  seen.length = 0
  await screen.addcart()
  expect(seen).toEqual([noAnswerToWrite]) // no question, because these are other goods
})

it('leaves out evaluations without stars and text', async () => {
  const scored = { goods_score: 4, goods_comment: '' }
  const { open } = shop({
    srv_rear_mall_evaluated_goods_select: {
      ...rows(scored, { goods_score: '0', goods_comment: '' }, { goods_score: 0, goods_comment: '不错' }),
      page: { total: 21 },
    },
  })
  const { evaluations } = await open(GoodsDetail, goods)
  expect(evaluations.value).toMatchObject({ rows: [scored, { goods_comment: '不错' }], total: 20 })
})

const closed = ['closed', 'GoodsPopover']

it.each([
  ['1', '', ['请选择尺码'], []],
  ['1', 'M', [closed, '宝贝在购物车等你哦！'], ['尺码:M']],
  ['0', 'M', ['抱歉没有库存啦！'], []],
  ['0', 'S', [closed, ['cartPayAdd', { cart_id: 41 }]], ['尺码:S']],
  ['1', 'SL', ['抱歉没有库存啦！'], []], // must not add S, the earlier match, in place of L
])('the picker with outtype %s, after taps on "%s", shows %j', async (outtype, taps, outcome, variants) => {
  const { open, seen, written } = shop()
  const screen = await open(GoodsPopover, { data: { ...goods, outtype } })
  for (const option of taps) screen.selected(screen.choice.value!.properties[0]!, option)
  await screen.doneselect()
  expect([seen, written(cart).map((line) => line.property_name)]).toEqual([outcome, variants])
})

it.each(['srv_rear_mall_goods_property_config_select', 'srv_rear_mall_goods_property_select'])(
  'if %s gets no response, the picker stores nothing, and does not say that the goods are sold out',
  async (lost) => {
    const { open, seen, written } = shop({ [lost]: undefined })
    await (await open(GoodsPopover, { data: { ...goods, outtype: '1' } })).doneselect()
    expect([seen, written(cart)]).toEqual([[noAnswerToRead], []])
  },
)
