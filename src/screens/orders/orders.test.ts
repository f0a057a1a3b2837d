import { expect, it, onTestFinished, vi } from 'vitest'
import { week } from '../../backend/attempts'
import { longPatience } from '../../backend/http'
import type { Condition, Row } from '../../backend/records'
import { orderLines, orders } from '../../campus/orders/orders'
import { walletOf } from '../../campus/wallet/service'
import { paidByWechat } from '../../campus/wallet/till'
import { actionsAt } from '../../runtime/actions'
import { fakeApp, hold, refusal, rows, settled, teacher } from '../../testing/fakeApp'
import { orderBasicRefundDetail, orderServiceAdd } from './afterSale'
import { GoodsAppraise } from './GoodsAppraise'
import { orderDetailsParcelList } from './groups'
import { orderBasicDetail, orderBasicList } from './orders'
import { statusText } from './rules'
import { togetherText } from './together'

const stock = 'srv_rear_mall_goods_supply_number'
const unpaid = { id: 7, order_code: 'O7', order_status: '待付款', merchant_state: '歇业', create_user: 'T1' }
const success = { state: 'SUCCESS', resultCode: 'SUCCESS', resultMessage: '修改成功' }

it.each([
  [{ data_sq: '3' }, '待发货'],
  [{ data_sq: 6 }, '全部'],
  [{}, '全部'],
])('opened with %j, the list starts with the tab %s and stays on it', async (params, word) => {
  const { app, open, asked } = fakeApp()
  await open(orderBasicList, params)
  app.events.publish('to_order_basic_list_switch_tab', { tabname: '配送中' })
  await settled()
  expect(asked.map((query) => query.proc_data_type)).toEqual([word, word])
})

it('recognises the buyer if the server sends the user number as a JSON number', async () => {
  const user = { ...teacher, user_number: 1001 as never }
  const order = { ...unpaid, create_user: '1001' }
  const { open } = fakeApp({ user, answer: () => rows(order) })
  const screen = await open(orderBasicDetail, { order_code: 'O7' })
  expect([actionsAt(screen, 'footer'), statusText(order, 1001)]).toEqual([
    ['caOrderTip', '_orderPay'],
    '待付款',
  ])
})

it('closes an order once after two taps, and silently repeats a stock movement that was refused', async () => {
  const movements = [refusal('库存繁忙'), success]
  const { open, written, seen } = fakeApp({
    answer: {
      [`${orders}_select`]: rows(unpaid),
      [`${orderLines}_select`]: rows(),
      [`${stock}_select`]: rows(),
      [orders]: success,
      [stock]: () => movements.shift(),
    },
  })
  const screen = await open(orderBasicList)
  const cancel = () => screen.onActionClick('caOrderTip', screen.list!.rows[0])
  await Promise.all([cancel(), cancel()])
  await settled()
  for (let time = 0; time < 2; time++) await screen.refreshLoaders()
  await settled()
  const movement = { order_id: 7, is_parent: '否', io_mode: '退单', order_details_code: '' }
  expect([written(orders), written(stock)]).toEqual([[{ order_status: '关闭' }], [movement, movement]])
  expect(seen).toEqual(['您确定要取消此订单吗？', '操作成功'])
})

it('does not cancel an order paid through WeChat, even if the server does not know of it yet', async () => {
  const { app, open, written, seen } = fakeApp({ answer: { [`${orders}_select`]: rows(unpaid) } })
  await app.notebook.put({ what: paidByWechat(7) }) // before a restart
  const screen = await open(orderBasicList)
  await screen.onActionClick('caOrderTip', screen.list!.rows[0])
  expect([written(orders), seen]).toEqual([[], ['订单已支付']])
})

it.each([
  ['the response to the cancellation', orders, true, 1],
  ['the cancellation itself', orders, false, 0],
  ['the response to the stock movement', stock, true, 1],
  ['the stock movement itself', stock, false, 1],
])('the stock is correct after the next read if %s got lost', async (_, lost, hasArrived, expected) => {
  vi.useFakeTimers({ toFake: ['Date'] })
  onTestFinished(() => void vi.useRealTimers())
  const order = { ...unpaid }
  const movements: Row[] = []
  let isOnline = true
  const { open } = fakeApp({
    answer: ({ serviceName, data }) => {
      if (serviceName === lost) isOnline = false
      if (isOnline || (serviceName === lost && hasArrived)) {
        if (serviceName === orders) order.order_status = '关闭'
        if (serviceName === stock) movements.push(...(data as Row[]))
      }
      if (!isOnline) return undefined
      if (serviceName === `${orders}_select`) return rows({ ...order })
      return serviceName === `${stock}_select` ? rows(...movements) : success
    },
  })
  const screen = await open(orderBasicList)
  await screen.onActionClick('caOrderTip', screen.list!.rows[0])
  lost = ''
  isOnline = true
  vi.setSystemTime(Date.now() + 2 * longPatience)
  for (let time = 0; time < 2; time++) await screen.refreshLoaders()
  await settled()
  expect(movements.map(({ order_id }) => order_id)).toEqual(Array(expected).fill(7))
})

it.each([
  [{ order_status: '准备中' }, 1],
  [{ order_status: '关闭', pay_status: '是' }, 1], // closed later, because everything was returned
  [{ order_status: '关闭', pay_status: '否' }, 0],
])(
  'after a payment without a response, the next read of the order %j sends %i stock movements',
  async (order, times) => {
    const { app, open, written } = fakeApp({
      answer: {
        [`${orders}_select`]: rows({ ...unpaid, ...order }),
        [`${stock}_select`]: rows(),
        [stock]: success,
      },
    })
    const movement = { order_id: 7, is_parent: '否', io_mode: '下单', order_details_code: '' }
    const at = Date.now() - 2 * longPatience
    await app.notebook.put({ what: 'order 7', at, until: at + week, note: { movement } })
    await open(orderBasicList)
    await settled()
    expect(written(stock)).toHaveLength(times)
  },
)

it('does not pay an order if its merchant is closed', async () => {
  const { open, seen } = fakeApp()
  await (await open(orderBasicList)).onActionClick('payItem', unpaid)
  expect(seen).toEqual(['商户已歇业无法支付'])
})

/** Opens the list after a checkout with two merchants. The first read by each column in `lost` gets no response. */
async function ofTwo(changes?: { whole?: Row; other?: Row }, lost: string[] = []) {
  const own = {
    ...unpaid,
    merchant_name: '超市',
    merchant_state: '正常',
    parent_order_code: 'P1',
    order_amount: 33,
  }
  const whole = { id: 6, order_code: 'P1', order_status: '待付款', order_amount: 62, ...changes?.whole }
  const other = { ...own, id: 8, order_code: 'O8', merchant_name: '水果店', ...changes?.other }
  const fake = fakeApp({
    answer: {
      [`${orders}_select`]: ({ condition = [] }) => {
        const [{ colName, value }] = condition as [Condition]
        if (value === 'P1' && (!changes || lost.includes(colName))) {
          lost = lost.filter((column) => column !== colName)
          return undefined
        }
        return colName === 'parent_order_code' ? rows(own, other) : rows(value === 'P1' ? whole : own)
      },
      [orders]: success,
      [stock]: success,
    },
  })
  const payment = vi.spyOn(walletOf(fake.app), 'order_Payment').mockResolvedValue(undefined)
  const screen = await fake.open(orderBasicList)
  const [order = {}] = screen.list!.rows
  return { ...fake, payment, screen, order, run: (name: string) => screen.onActionClick(name, order) }
}

const [agreed, all] = ['超市、水果店一起付款，共¥62.00', '您确定要全部取消吗？']

it.each([
  ['is paid and cancelled together with the other one', {}, 6, '6,7,8', '是', [agreed, `${agreed}。${all}`]],
  [
    'is paid and cancelled alone if the other one was cancelled',
    { other: { order_status: '关闭' } },
    7,
    7,
    '否',
    ['您确定要取消此订单吗？'],
  ],
  [
    'can be neither paid nor cancelled after the whole checkout was paid',
    { whole: { order_status: '准备中' } },
    undefined,
    undefined,
    undefined,
    ['订单状态:准备中', '订单状态:准备中'],
  ],
  [
    'can be neither paid nor cancelled if the whole checkout could not be read',
    undefined,
    undefined,
    undefined,
    undefined,
    ['没有收到答复，请稍候再试', '没有收到答复，请稍候再试'],
  ],
])('an order from a checkout at two merchants %s', async (_, changes, orderId, closed, is_parent, texts) => {
  const { run, payment, asked, written, seen } = await ofTwo(changes)
  await run('payItem')
  await settled()
  await run('caOrderTip')
  expect(payment.mock.calls).toEqual(orderId ? [[{ app_id: '020', orderId }]] : [])
  expect(asked.find(({ serviceName }) => serviceName === orders)?.condition?.[0]?.value).toEqual(closed)
  expect(written(stock)[0]).toEqual(is_parent && expect.objectContaining({ order_id: orderId, is_parent }))
  expect(seen.slice(0, texts.length)).toEqual(texts)
})

it.each([[['order_code']], [['parent_order_code']], [['order_code', 'parent_order_code']]])(
  'shows no joint amount if the reads by %j failed, and repeats them at a tap',
  async (lost) => {
    const { run, payment, seen, screen, order } = await ofTwo({}, lost)
    expect(togetherText(screen, order)).toBeUndefined()
    await run('payItem')
    expect(seen).toEqual([agreed])
    expect(payment.mock.calls).toEqual([[{ app_id: '020', orderId: 6 }]])
  },
)

it('the detail screen cancels its own order, not the last tapped line, and moves no stock', async () => {
  const { open, asked, toasts } = fakeApp({
    answer: { [`${orders}_select`]: rows(unpaid), [orders]: success },
  })
  const screen = await open(orderBasicDetail, { order_code: 'O7' })
  screen.currentItem = { id: 99 }
  await screen.onActionClick('caOrderTip')
  expect(asked.filter(({ data }) => data)).toMatchObject([{ condition: [{ colName: 'id', value: 7 }] }])
  expect(toasts).toEqual(['操作成功'])
})

it('a notification without an order number reads no order', async () => {
  const { open, asked } = fakeApp()
  await open(orderBasicDetail)
  expect(asked).toEqual([])
})

it('two parcels in the same state keep their own lines, whichever response arrives first', async () => {
  const group = (id: number) => ({ id, order_code: 'O7', delivery_state: '配送中', parcel_code: `P${id}` })
  const { open, held } = fakeApp({
    answer: {
      srv_rear_mall_order_details_parcel_select: rows(group(1), group(2)),
      [`${orderLines}_select`]: hold,
    },
  })
  const screen = await open(orderDetailsParcelList)
  await held[1]!.release(rows({ goods_name: '水' }))
  await held[0]!.release(rows({ goods_name: '苹果' }))
  expect(screen.list!.rows.map(({ subCh }) => subCh[0].goods_name)).toEqual(['苹果', '水'])
})

it('a refund form whose order line could not be read offers a retry, which then prefills the form', async () => {
  const keys = { order_code: 'O7', goods_code: 'G1', order_details_code: 'L1' }
  const line = rows({ ...keys, goods_name: '水', state: '准备中', number: 3, total_amount: '29.70' })
  const answers = [undefined, line, line]
  const { open, asked } = fakeApp({ answer: { [`${orderLines}_select`]: () => answers.shift() } })
  const screen = await open(orderServiceAdd, { id: 5 })
  expect(screen.recordStatus).toBe('catch')
  await screen.refreshLoaders()
  await settled()
  await screen.onActionClick('apply')
  expect(asked.find(({ queryMethod }) => queryMethod === 'startProc')!.data).toEqual({
    ...keys,
    goods_name: '水',
    back_type: '仅退款',
    back_number: 3,
    back_amount_apply: '29.70',
  })
})

it('keeps the service that the user has chosen when the order line arrives late', async () => {
  const keys = { order_code: 'O7', goods_code: 'G1', order_details_code: 'L1' }
  const answers = [rows(keys), undefined, rows({ ...keys, goods_name: '水', state: '准备中' })]
  const { open } = fakeApp({ answer: { [`${orderLines}_select`]: () => answers.shift() } })
  const screen = await open(orderServiceAdd, { id: 5 })
  screen.field('back_type').value = '维修'
  await screen.children.of(screen.mainModel)!.retry()
  expect(screen.record).toMatchObject({ goods_name: '水', back_type: '维修' })
})

it.each([
  [{ id: 1 }, rows(), '无法获取流程编号，详情请联系管理员！'],
  [{ id: 1, proc_instance_no: 'P1' }, rows(), '暂无申请信息，详情请联系管理员！'],
  [{ id: 1, proc_instance_no: 'P1' }, refusal('服务繁忙'), '服务繁忙'],
])('the refund detail of %j says why it has no timeline', async (record, decisions, text) => {
  const { open, toasts } = fakeApp({
    answer: { srv_rear_mall_order_service_select: rows(record), srv_proc_record_service_select: decisions },
  })
  await open(orderBasicRefundDetail, { id: 1 })
  expect(toasts).toEqual([text])
})

it.each([
  ['was refused', refusal('评论太长'), rows(), '评论太长', []],
  ['got lost', undefined, rows(), '没有收到答复，请稍候再试', []],
  [
    'may have been stored',
    undefined,
    refusal('无权限'),
    '没有收到答复，请先查看是否已经提交',
    [expect.stringContaining('仍要再次提交吗')],
  ],
])('an evaluation resumes at its second request if that %s', async (_, failure, found, text, question) => {
  const [shop, goods] = ['srv_rear_mall_evaluated_merchant', 'srv_rear_mall_evaluated_goods']
  const answers = [failure, success]
  const lines = rows(
    { goods_type: '赠品', merchant_code: 'M1' },
    { goods_code: 'G1', order_details_code: 'L1' },
  )
  const { open, written, seen, isLoading } = fakeApp({
    answer: {
      [`${orderLines}_select`]: lines,
      [`${goods}_select`]: found,
      [shop]: success,
      [orders]: success,
      [orderLines]: success,
      [goods]: () => answers.shift(),
    },
  })
  const screen = await open(GoodsAppraise, { order_code: 'O7' })
  Object.assign(screen.goods[0]!, { starcore: 4, starval: '好' })
  screen.star2 = 5
  await Promise.all([screen.addmevalute(), screen.addmevalute()])
  expect([seen, isLoading()]).toEqual([[text], false])
  expect(written(orders)).toEqual([]) // the order is not completed yet
  await screen.addmevalute()

  const both = { order_code: 'O7', merchant_code: 'M1', is_anonymous: '否' }
  const scored = { ...both, goods_code: 'G1', goods_score: 4, goods_comment: '好', order_details_code: 'L1' }
  expect([shop, goods, orders, orderLines].map((service) => written(service))).toEqual([
    [{ ...both, service_score: 0, health_score: 5, speed_score: 0 }],
    [scored, scored],
    [{ order_status: '已完成' }],
    [{ state: '完成' }],
  ])
  expect(seen).toEqual([text, ...question, '评论成功！', 'closed'])
})

it.each([
  ['are its own', '待评价', 'closed'],
  ['may be those of an earlier one', '已完成', '没有收到答复，请先查看是否已经提交'],
])('if an evaluation gets no response, the scores on the server %s', async (_, order_status, end) => {
  const shop = 'srv_rear_mall_evaluated_merchant'
  const { open, written, seen } = fakeApp({
    answer: ({ serviceName }) =>
      serviceName === shop ? undefined : serviceName === `${shop}_select` ? rows({}) : success,
  })
  await (await open(GoodsAppraise, { order_code: 'O7', order_status })).addmevalute()
  expect([written(shop).length, seen.at(-1)]).toEqual([1, end])
})

it('completes an order without goods, even if the server refuses the empty list of scores', async () => {
  const { open, written, seen } = fakeApp({
    answer: ({ serviceName }) =>
      serviceName === 'srv_rear_mall_evaluated_goods' ? refusal('没有数据') : success,
  })
  await (await open(GoodsAppraise, { order_code: 'O7' })).addmevalute()
  expect([written(orders), seen.at(-1)]).toEqual([[{ order_status: '已完成' }], 'closed'])
})

it('scores the shop only once if the response got lost and the buyer tries again the next day', async () => {
  vi.useFakeTimers({ toFake: ['Date'] })
  onTestFinished(() => void vi.useRealTimers())
  const shop = 'srv_rear_mall_evaluated_merchant'
  let isThere = false
  const { open, written } = fakeApp({
    answer: ({ serviceName }) =>
      serviceName === shop
        ? undefined
        : serviceName === `${shop}_select`
          ? isThere
            ? rows({})
            : undefined
          : success,
  })
  await (await open(GoodsAppraise, { order_code: 'O7' })).addmevalute()
  isThere = true
  vi.setSystemTime(Date.now() + 24 * 60 * 60 * 1000)
  await (await open(GoodsAppraise, { order_code: 'O7' })).addmevalute()
  expect(written(shop)).toHaveLength(1)
})

it('sends no evaluation until the order lines have been read', async () => {
  const { open, asked } = fakeApp({ answer: () => undefined })
  await (await open(GoodsAppraise, { order_code: 'O7' })).addmevalute()
  expect(asked).toHaveLength(1)
})
