import { describe, expect, it, vi } from 'vitest'
import { eq, oneOf, type Query, type Response, type Row } from '../../backend/records'
import type { Value } from '../../backend/tables'
import { walletOf } from '../../campus/wallet/service'
import { actionsAt, isDisabled, labelOf } from '../../runtime/actions'
import { fakeApp, hold, refusal, rows, settled } from '../../testing/fakeApp'
import { AppraisePage } from './AppraisePage'
import { shoppingCartList } from './cart'
import { evaluationOrderAdd, userEvaluatedAdd } from './evaluations'
import { OrderGetMealDetail } from './orderDetails'
import { payDetail, payDetailAdd } from './ordering'
import { chargebackInfoBasicList, myOrderList, orderInfoBasicList } from './orderLists'
import { countPackCharge } from './packing'
import { tickedIds, updateToChild, updateToParent } from './ticks'

const orders = 'srv_rear_order_info_basic'
const done: Response = { state: 'SUCCESS', resultCode: 'SUCCESS' }
const isRead = ({ serviceName }: Query) => serviceName!.endsWith('_select')

it('lists the oldest order first in the tab of meals to cook', async () => {
  const { open, asked } = fakeApp()
  await (await open(orderInfoBasicList)).onActionClick('mine')
  expect(asked.at(-1)).toMatchObject({ proc_data_type: '待制作', order: [{ orderType: 'asc' }] })
})

it.each<[[Value, Value, Value][], number]>([
  [[], 0],
  [
    [
      [1, 0.5, 1],
      ['1.0', '0.3', '1'],
    ],
    1,
  ],
  [
    [
      [1, 0.5, 1],
      [2, 0.5, 1],
    ],
    3,
  ],
  [[[0.5, 1, 3]], 1.5],
  [[['1,250.50', 0.5, 1]], 1250.5],
  [
    [
      [1, 0.2, 1],
      [1, 0.4, 1],
      [1, 0.3, 1],
      [1, 0.1, 1],
    ],
    1,
  ],
  [
    [
      [1, null, 2],
      [0.1, 1, 3],
    ],
    0.3,
  ],
  [
    [
      [1, undefined, 2],
      [1, 1, 1],
    ],
    0,
  ],
])('for lines with [charge, coefficient, quantity] = %j, packaging costs %d yuan', (lines, charge) => {
  const asRows = lines.map(([packing_charge, mixed_coefficient, dish_number]) => ({
    packing_charge,
    mixed_coefficient,
    dish_number,
  }))
  expect(countPackCharge(asRows)).toBe(charge)
})

describe('the cart', () => {
  it("changes a stall's tick only when all its lines have the same tick", () => {
    const stall: Row = { subCh: [{ id: 4 }, { id: 9 }] }
    const steps = [
      [0, true],
      [1, true],
      [0, false],
      [1, false],
    ] as const
    const seen = steps.map(([line, tick]) => {
      updateToChild(stall, stall.subCh[line], tick)
      return [!!stall.pckState, tickedIds([stall])]
    })
    expect(seen).toEqual([
      [false, '4'],
      [true, '4,9'],
      [true, '9'],
      [false, ''],
    ])
  })

  it('checks out the ticked lines of one stall, but deletes those of all stalls', async () => {
    const { open, asked, seen } = fakeApp({
      answer: (query) => {
        if (!isRead(query)) return { state: 'SUCCESS' }
        if (query.serviceName!.includes('_list')) return rows({ merchant_no: 'A' }, { merchant_no: 'B' })
        return query.condition![0]!.value === 'A' ? rows({ id: 4 }, { id: 9 }) : rows({ id: 11 })
      },
    })
    const cart = await open(shoppingCartList)
    const [first, second] = cart.list!.rows
    expect(isDisabled(cart, 'add')).toBe(true)
    updateToParent(first!, true)
    await cart.onActionClick('settlement', second)
    updateToParent(second!, true)
    await cart.onActionClick('settlement', first)
    await cart.onActionClick('add')
    expect(asked.at(-1)).toMatchObject({
      queryMethod: 'commonDelete',
      data: [],
      condition: [oneOf('id', '4,9,11')],
    })
    expect(seen).toMatchObject([
      '您没有勾选！',
      ['payDetailAdd', { cart_id: '4,9' }],
      '是否确认删除?',
      '删除成功!',
      ['shoppingCartList', {}],
    ])
  })

  it('is locked after a new quantity until the lines have been read again', async () => {
    const lines = [rows({ id: 4, dish_number: 1 }), hold]
    const { open, held } = fakeApp({
      answer: {
        srv_rear_order_cart_info_list_select: rows({ merchant_no: 'A' }),
        srv_rear_order_cart_info_select: () => lines.shift(),
        srv_rear_order_cart_info: hold,
      },
    })
    const cart = await open(shoppingCartList)
    void cart.onActionClick('onItemFinish', Object.assign(cart.list!.rows[0]!.subCh[0], { dish_number: 2 }))
    await settled()
    await held[0]!.release(done)
    expect(cart.isLocked).toBe(true)
    await held[1]!.release(rows({ id: 4, dish_number: 2 }))
    expect(cart.isLocked).toBe(false)
  })

  it('has no ticked line after a saved quantity, even while the lines are being read again', async () => {
    const stalls = [rows({ merchant_no: 'A', total_amount: 8 }), rows({ merchant_no: 'A', total_amount: 16 })]
    const lines = [rows({ id: 4, dish_number: 1 }), hold]
    const { open, held } = fakeApp({
      answer: {
        srv_rear_order_cart_info_list_select: () => stalls.shift(),
        srv_rear_order_cart_info_select: () => lines.shift(),
        srv_rear_order_cart_info: done,
      },
    })
    const cart = await open(shoppingCartList)
    updateToParent(cart.list!.rows[0]!, true)
    void cart.onActionClick('onItemFinish', Object.assign(cart.list!.rows[0]!.subCh[0], { dish_number: 2 }))
    await settled()
    expect(cart.list!.rows).toMatchObject([{ total_amount: 16, subCh: [{ dish_number: 2, ckState: false }] }])

    updateToParent(cart.list!.rows[0]!, true)
    await held[0]!.release(rows({ id: 4, dish_number: 2 }))
    expect([cart.list!.rows[0]!.pckState, tickedIds(cart.list!.rows)]).toEqual([false, ''])
  })

  it("doesn't show a refused quantity any more, even if the lines can't be read again", async () => {
    const lines = [rows({ id: 4, dish_number: 1 })]
    const { open } = fakeApp({
      answer: {
        srv_rear_order_cart_info_list_select: rows({ merchant_no: 'A' }),
        srv_rear_order_cart_info_select: () => lines.shift(),
        srv_rear_order_cart_info: refusal(),
      },
    })
    const cart = await open(shoppingCartList)
    await cart.onActionClick('onItemFinish', Object.assign(cart.list!.rows[0]!.subCh[0], { dish_number: 5 }))
    await settled()
    expect(cart.list!.rows[0]!.subCh).toEqual([])
  })
})

describe('ordering', () => {
  const summary = {
    cart_id: '4',
    merchant_no: 'M1',
    merchant_name: '面馆',
    total_amount: 12,
    packing_charge: 1,
    total_pack_amount: 13,
    delivery_fee: 0,
  }

  function canteen(added: Response | typeof hold | null = { ...done, ids: [{ id: 8 }] }) {
    const order: Row = { order_no: 'C8', order_status: '待付款', tableware_method: '外带' }
    const fake = fakeApp({
      answer: (query) => {
        if (!isRead(query)) return added ?? undefined
        if (query.queryMethod === 'selectOne')
          return query.serviceName!.includes('cart') ? rows(summary) : rows(order)
        if (query.serviceName!.startsWith(orders)) return rows(order)
        return rows({ id: 4, packing_charge: 2, mixed_coefficient: 0.5, dish_number: 3 })
      },
    })
    return { ...fake, order, pay: vi.spyOn(walletOf(fake.app), 'order_Payment').mockResolvedValue(undefined) }
  }

  it.each([
    ['外带', 1, 13],
    ['堂食', 0, 12],
  ])('places one order (%s), however often the user pays', async (method, packing_charge, order_amount) => {
    const { open, written, pay } = canteen()
    const form = await open(payDetailAdd, { cart_id: '4' })
    form.field('tableware_method').value = method
    await form.onActionClick('add')
    await form.onActionClick('add')
    expect(written(orders)).toEqual([
      {
        tableware_method: method,
        order_uid: 'T1',
        cart_id: '4',
        merchant_no: 'M1',
        merchant_name: '面馆',
        total_amount: 12,
        packing_charge,
        order_amount,
        pay_method: '在线支付',
      },
    ])
    expect(pay.mock.calls).toEqual(Array(2).fill([{ app_id: '020', order_no: 'C8' }]))
    expect(form.field('remark').isReadonly).toBe(true)
  })

  it('a paid order is not offered for payment again', async () => {
    const { app, open } = canteen()
    const mine = await open(myOrderList)
    const [card] = mine.list!.rows
    expect(actionsAt(mine, 'row', card)).toEqual(['cancelOrderTip', '_orderPay'])
    vi.spyOn(walletOf(app), 'hasPaid').mockImplementation((id) => id === 'C8')
    expect(actionsAt(mine, 'row', card)).toEqual([])

    const form = await open(payDetailAdd, { cart_id: '4' })
    await form.onActionClick('add') // the fake payment returns nothing, so only `hasPaid` says that it is paid
    expect([labelOf(form, 'add'), isDisabled(form, 'add')]).toEqual(['已支付', true])
  })

  it.each([
    ['is found when a new form sends the same order', '4', undefined, '没有重复提交'],
    ['leads to a question if the new order has a remark', '4', '少盐', '内容可能与这次不同'],
    [
      'leads to a question if the same dishes were put into the cart again',
      '5',
      undefined,
      '内容可能与这次不同',
    ],
  ])('an order whose response got lost %s', async (_, cart_id, remark, told) => {
    const { open, written, order, pay, seen } = canteen(null)
    const first = await open(payDetailAdd, { cart_id: '4' })
    await first.onActionClick('add')
    expect(pay).not.toHaveBeenCalled()

    const parties = { create_user: 'T1', merchant_no: 'M1' }
    Object.assign(order, parties, { id: 8, order_amount: '13.00', create_time: new Date().toISOString() })
    const second = await open(payDetailAdd, { cart_id })
    second.field('remark').value = remark
    await second.onActionClick('add')
    expect(seen).toContainEqual(expect.stringContaining(told))
    const isSame = cart_id === '4' && !remark
    expect(written(orders)).toHaveLength(isSame ? 1 : 2)
    if (isSame) expect(pay).toHaveBeenCalledWith({ app_id: '020', order_no: 'C8' })
  })

  it('does not start the payment if the user left before the response to the order', async () => {
    const { open, held, pay } = canteen(hold)
    const form = await open(payDetailAdd, { cart_id: '4' })
    void form.onActionClick('add')
    await settled()
    await form.close()
    await held[0]!.release({ ...done, ids: [{ id: 8 }] })
    expect(pay).not.toHaveBeenCalled()
  })

  it('shows the values that were ordered, not those typed while the order was being sent', async () => {
    const { open, held } = canteen(hold)
    const form = await open(payDetailAdd, { cart_id: '4' })
    void form.onActionClick('add')
    await settled()
    form.field('tableware_method').value = '堂食'
    form.field('remark').value = '少盐'
    await held[0]!.release({ ...done, ids: [{ id: 8 }] })
    expect([form.field('tableware_method').value, form.field('remark').value]).toEqual(['外带', undefined])
  })

  it.each<[Response, string, number]>([
    [refusal('已打烊'), '已打烊', 2],
    [done, '订单数据异常!', 1],
  ])('pays nothing after the response %j', async (answer, text, adds) => {
    const { open, written, pay, toasts } = canteen(answer)
    const form = await open(payDetailAdd, { cart_id: '4' })
    await form.onActionClick('add')
    await form.onActionClick('add')
    expect(toasts).toEqual([text, text])
    expect(written(orders)).toHaveLength(adds)
    expect(pay).not.toHaveBeenCalled()
  })

  it('the older form calculates the packing charge itself, and orders once', async () => {
    const { open, written } = canteen()
    const form = await open(payDetail)
    await form.onActionClick('orderAdd')
    expect(written(orders)).toEqual([
      {
        merchant_name: '面馆',
        total_amount: 12,
        delivery_fee: 0,
        packing_charge: 4,
        cart_id: '4',
        create_user: 'T1',
        remark: '',
        tableware_number: null,
        withdrawal_uid: '',
        withdrawal_time: null,
      },
    ])
    expect(isDisabled(form, 'orderAdd')).toBe(true)
  })

  it('the older form shows no packing charge until it knows the dishes', async () => {
    const form = await canteen().open(payDetail)
    const charge = form.field('packing_charge')
    expect(charge.text).toBe('¥4.00')
    form.mainModel.subCh = []
    expect(charge.text).toBe('')
  })

  it.each([payDetailAdd, OrderGetMealDetail, evaluationOrderAdd, AppraisePage])(
    'a screen that was opened without parameters reads nothing (%#)',
    async (screen) => {
      const { open, asked } = fakeApp()
      await open<InstanceType<typeof screen>>(screen)
      expect(asked).toEqual([])
    },
  )
})

describe('the order lists', () => {
  const listing = (order: Row, answer: Response = done) =>
    fakeApp({ answer: (query) => (isRead(query) ? rows({ id: 8, order_no: 'C8', ...order }) : answer) })

  it.each([
    [{ order_status: '待付款' }, ['cancelOrderTip', '_orderPay'], ['caOrderTip'], []],
    [{ order_status: '已付款', back_status: '拒绝退单' }, [], ['upOutOrItem', 'zuoOrItem'], []],
    [{ order_status: '待领餐' }, ['upOutOrItem', 'uporItem', 'toPickupCode'], ['upOutOrItem'], []],
    [
      { order_status: '待领餐', back_status: '待退单' },
      ['uporItem', 'toPickupCode'],
      [],
      ['noBasicTip', 'okBasicTip'],
    ],
    [{ order_status: '待评价' }, ['toAppraise'], [], []],
    [{ order_status: '关闭' }, ['deleteOrderTip'], [], []],
    [{ order_status: null }, [], [], []],
    [{ order_status: '已付款', pay_method: '扫码支付' }, [], ['upOutOrItem'], []],
  ])('the order %j has these buttons: customer %j, stall %j, refunds %j', async (order, ...offered) => {
    const { open } = listing(order)
    const lists = await Promise.all(
      [myOrderList, orderInfoBasicList, chargebackInfoBasicList].map((list) => open(list)),
    )
    expect(lists.map((list) => actionsAt(list, 'row', order))).toEqual(offered)
  })

  it.each<[string, Response, string, number]>([
    ['uporItem', done, '领餐成功', 0],
    ['uporItem', { state: 'SUCCESS' }, '操作失败', 1],
    ['cancelOrderTip', { resultCode: 'SUCCESS' }, '操作失败', 1],
  ])('%s in "全部", with the response %j, shows the message %s', async (action, answer, text, pickups) => {
    const { open, toasts } = listing({}, answer)
    const mine = await open(myOrderList)
    await mine.onActionClick(action, mine.list!.rows[0])
    expect(toasts).toEqual([text])
    expect([mine.list!.rows.length, mine.lists['wait-to-fetch']!.rows.length]).toEqual([1, pickups])
  })

  it.each([
    ['uporItem', ['toAppraise']],
    ['upOutOrItem', ['uporItem', 'toPickupCode']],
  ])('after %s the card in "全部" offers %j', async (action, offered) => {
    const mine = await listing({ order_status: '待领餐' }).open(myOrderList)
    const [card] = mine.list!.rows
    await mine.onActionClick(action, card)
    expect(actionsAt(mine, 'row', card)).toEqual(offered)
  })

  it('a delete goes to the address of updates, without data', async () => {
    const { open, asked } = listing({})
    const mine = await open(myOrderList)
    await mine.onActionClick('deleteOrderTip', mine.list!.rows[0])
    expect(asked.find((query) => !isRead(query))).toEqual({
      serviceName: orders,
      queryMethod: 'commonUpdate',
      interfaceName: 'delete',
      condition: [eq('order_no', 'C8')],
    })
  })

  it('keeps the other loaded rows, and so the scroll position, when an old order is deleted', async () => {
    const mine = [...'ABCDEFGHIJKL'].map((order_no, id) => ({ id, order_no, order_status: '关闭' }))
    const { open } = fakeApp({
      answer: ({ serviceName, page }) => {
        if (serviceName === orders) mine.splice(10, 1)
        if (serviceName !== `${orders}_select`) return done
        const { pageNo, rownumber } = page!
        return {
          data: mine.slice((pageNo - 1) * rownumber, pageNo * rownumber),
          page: { total: mine.length },
        }
      },
    })
    const screen = await open(myOrderList)
    await screen.list!.more()
    await screen.onActionClick('deleteOrderTip', screen.list!.rows[10])
    expect(screen.list!.rows.map(({ order_no }) => order_no).join('')).toBe('ABCDEFGHIJL')
  })

  it.each([
    ['已退单', '操作成功'],
    ['待领餐', '没有收到答复，请先查看是否已经提交'],
  ])('if a refund gets no response and its order is then %s, shows %s', async (order_status, text) => {
    const { open, seen } = fakeApp({
      answer: (query) => (isRead(query) ? rows({ id: 8, order_no: 'C8', order_status }) : undefined),
    })
    const refunds = await open(chargebackInfoBasicList)
    await refunds.onActionClick('okBasicTip', refunds.list!.rows[0])
    expect(seen).toEqual(['是否确认', text])
  })

  it("filters the merchant's refunds, but never reads those of another stall", async () => {
    const { open, asked } = fakeApp()
    const refunds = await open(chargebackInfoBasicList)
    await refunds.onActionClick('all')
    expect(refunds.showFilter).toBe(true)
    Object.assign(refunds.filters, { merchant_no: 'M9', back_status: '拒绝' })
    await refunds.onActionClick('reload')
    expect(asked.at(-1)).toMatchObject({
      proc_data_type: '全部',
      condition: [
        eq('merchant_no', 'T1'),
        { colName: 'back_status', ruleType: 'notnull' },
        { value: '拒绝' },
      ],
    })
    expect(refunds.filtersInForce.map(({ info }) => info.name)).toEqual(['back_status'])
  })
})

it.each([
  [evaluationOrderAdd, { order_no: 'C8' }, { health_score: '5', speed_score: '4' }],
  [userEvaluatedAdd, { order_no: 'C8', dish_no: 'D1' }, { comment: '' }],
])(
  'sends no evaluation with a missing score, and no reply without a text (%#)',
  async (form, params, typed) => {
    const { open, asked, toasts } = fakeApp({ answer: () => rows({ order_no: 'C8', merchant_no: 'M1' }) })
    const screen = await open(form, params)
    Object.assign(screen.filters, typed)
    await screen.onActionClick('apply')
    expect([asked.filter((query) => !isRead(query)), toasts]).toEqual([[], ['请检查输入！']])
  },
)

it('after a reply without a response, a reply to another comment is sent without a question', async () => {
  const { open, written, seen } = fakeApp({ answer: { srv_rear_order_user_evaluated: undefined } })
  const comments = [
    { order_no: 'C8', dish_no: 'D1' },
    { order_no: 'C8', dish_no: 'D2' },
    { order_no: 'C9', dish_no: 'D1' },
  ]
  for (const comment of comments) {
    const form = await open(userEvaluatedAdd, comment)
    form.field('comment').value = '谢谢'
    await form.onActionClick('apply')
  }
  expect(written('srv_rear_order_user_evaluated')).toMatchObject(comments)
  expect(seen).not.toContainEqual(expect.stringContaining('仍要再次提交吗'))
})

it('offers a retry if the order of an appraisal could not be read', async () => {
  const orderAnswers = [undefined, rows({ merchant_no: 'M1' })]
  const { open } = fakeApp({
    answer: ({ serviceName }) => (serviceName!.startsWith(orders) ? orderAnswers.shift() : rows({ id: 5 })),
  })
  const page = await open(AppraisePage, { order_no: 'C8' })
  expect([page.head.status, page.lines.value]).toMatchObject(['catch', [{ id: 5 }]])
  await page.head.retry()
  expect(page.head.value).toEqual({ merchant_no: 'M1' })
})

it('continues an appraisal that was refused halfway, and keeps it anonymous', async () => {
  const stallAnswers = [refusal('稍后再试'), done]
  const { open, written, seen } = fakeApp({
    answer: (query) => {
      if (isRead(query)) return rows({ id: 5, merchant_no: 'M1', dish_no: 'D1' })
      return query.serviceName!.includes('dish') ? done : stallAnswers.shift()
    },
  })
  const first = await open(AppraisePage, { order_no: 'C8' })
  Object.assign(first, { star2: 4, anonymous: '是' })
  await first.addmevalute()
  const second = await open(AppraisePage, { order_no: 'C8' })
  second.star2 = 3
  await second.addmevalute()
  await settled()
  const both = { order_no: 'C8', merchant_no: 'M1', is_anonymous: '是' }
  expect(written('srv_rear_order_merchant_dish_evaluated')).toEqual([
    { ...both, dish_no: 'D1', dish_score: 0, dish_comment: '', order_detail_id: 5 },
  ])
  // The stall's scores are sent last, because they complete the order.
  expect(written('srv_rear_order_merchant_evaluated').at(-1)).toEqual({
    ...both,
    service_score: 0,
    health_score: 3,
    speed_score: 0,
  })
  expect(seen.slice(-2)).toEqual(['评论成功！', 'closed'])
})
