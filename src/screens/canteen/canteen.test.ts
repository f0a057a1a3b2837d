import { expect, it, onTestFinished, vi } from 'vitest'
import { eq, oneOf, type Response, type Row } from '../../backend/records'
import { NewDate } from '../../backend/times'
import { fakeApp, hold, refusal, rows, settled, teacher } from '../../testing/fakeApp'
import { BusSummaryPage } from './BusSummaryPage'
import { commentOf, withReplies } from './comments'
import { DishesDetailMerchant } from './DishDetail'
import { merchantDishesFlavorAdd, merchantDishesList, merchantDishesUpdate } from './dishes'
import { PopoverDemo } from './PopoverDemo'
import { objectionTo } from './sales'
import { merchantList } from './stalls'

const dish = { id: 3, dish_no: 'D3', merchant_no: 'T1', dish_price: '8.8', dish_name: '面' }

it.each([
  [{ uid: 'M9' }, 'M9', '上架'],
  [{ uid: 'T1' }, 'T1', '上架,下架'],
  [{}, 'T1', '上架,下架'],
])('opened with %j, lists the dishes of the stall %s in the states %s', async (params, stall, states) => {
  const { open, asked } = fakeApp({ answer: () => rows({ dish_type: '面' }, { dish_type: null }) })
  await open(merchantDishesList, params)
  expect(asked.map(({ condition }) => condition)).toEqual([
    [eq('merchant_no', stall)],
    [eq('dish_type', '面'), oneOf('supply_state', states), eq('merchant_no', stall)],
  ])
})

it("recognises a stall's owner if the server sends the user number as a JSON number", async () => {
  const user = { ...teacher, user_number: 1001 as never }
  const { open, asked } = fakeApp({ user, answer: () => rows({ dish_type: '面' }) })
  await open(merchantDishesList, { uid: '1001' })
  expect(asked.at(-1)!.condition).toContainEqual(oneOf('supply_state', '上架,下架'))
})

it.each([
  [{ uid: 'T1' }, '下架', '下架'],
  [{ uid: 'M9' }, '上架', '上架'],
  [{ uid: 'M9' }, '下架', undefined], // only the owner sees dishes that are not on sale
])('opened with %j and filtered by %s, reads the dishes in the state %s', async (params, chosen, states) => {
  const { open, asked } = fakeApp({ answer: () => rows({ dish_type: '面' }) })
  const list = await open(merchantDishesList, params)
  asked.length = 0
  list.filters.supply_state = chosen
  await list.refreshLoader()
  const dishes = asked.filter(({ group }) => !group)
  expect(dishes.map(({ condition }) => condition![1])).toEqual(states ? [oneOf('supply_state', states)] : [])
})

it('the filter by type of stall applies only to the tab with all types', async () => {
  const { open, asked } = fakeApp()
  const list = await open(merchantList)
  list.filters.merchant_type = '炒菜'
  await list.refreshLoader()
  expect([asked.at(-1)!.condition, list.filtersInForce]).toMatchObject([[eq('merchant_type', '炒菜')], [{}]])
  await list.onActionClick('mifenmian')
  expect([asked.at(-1)!.condition, list.filtersInForce]).toEqual([[eq('merchant_type', '米粉面')], []])
})

it('lists all dishes of a category, also those after the first page of ten', async () => {
  const { open } = fakeApp({
    answer: ({ group, page }) =>
      group
        ? rows({ dish_type: '面' })
        : {
            ...rows(...Array.from({ length: page!.pageNo === 1 ? 10 : 1 }, () => dish)),
            page: { total: 11 },
          },
  })
  const list = await open(merchantDishesList, { uid: 'M9' })
  expect(list.list!.rows[0]!.subCh).toHaveLength(11)
})

it('sends the flavours in the order of the taps, and only one cart line after two taps', async () => {
  const { open, written, seen } = fakeApp({
    answer: () => ({ state: 'SUCCESS', resultCode: '17', data: [] }),
  })
  const sheet = await open(PopoverDemo, { data: dish })
  for (const flavor of ['A', 'B', 'A', 'A']) sheet.addspecial(flavor)
  sheet.number = 3
  expect(sheet.total).toBe(26.4)
  await Promise.all([sheet.addcart(false), sheet.addcart(true)])
  expect(written('srv_rear_order_cart_info')).toEqual([
    { dish_no: 'D3', dish_number: 3, flavor_no: 'B,A', type: '立即购买' },
  ])
  expect(seen).toEqual(['closed', ['payDetailAdd', { cart_id: '17' }]])
})

it('does not open the checkout if the user closed the sheet before the response', async () => {
  const { open, held, opened } = fakeApp({
    answer: ({ serviceName }) => (serviceName!.endsWith('_select') ? rows() : hold),
  })
  const sheet = await open(PopoverDemo, { data: dish })
  void sheet.addcart(false)
  await settled()
  expect(sheet.isOver).toBe(false)
  await sheet.close()
  await held[0]!.release({ state: 'SUCCESS', resultCode: '17' })
  expect(opened).toEqual([])
})

it.each([
  ['was stored', 2, ['宝贝在购物车等你哦！']],
  ['was not stored', 1, ['没有收到答复，请稍候再试']],
])(
  'after a lost response, tells the user correctly that the second portion of a dish %s',
  async (_, arrived, told) => {
    const cart = 'srv_rear_order_cart_info'
    const lines: Row[] = []
    const { open, toasts, seen } = fakeApp({
      answer: {
        srv_rear_order_merchant_dishes_flavor_select: rows(),
        [`${cart}_select`]: () => rows(...[...lines].reverse()),
        [cart]: ({ data }) => {
          const isLost = lines.length > 0
          const id = lines.length + 1
          if (id <= arrived) lines.push({ ...(data as Row[])[0], id, create_time: new Date().toISOString() })
          return isLost ? undefined : { state: 'SUCCESS', resultCode: String(id) }
        },
      },
    })
    for (let time = 0; time < 2; time++) await (await open(PopoverDemo, { data: dish })).addcart(true)
    expect(lines).toHaveLength(arrived)
    expect(seen.slice(-1)).toEqual(told)
    expect(toasts[0]).toBe('宝贝在购物车等你哦！')
  },
)

it('a second "buy now" after a lost response continues with the cart line that was stored', async () => {
  const cart = 'srv_rear_order_cart_info'
  const lines: Row[] = []
  const finds = [undefined, () => rows(...lines)]
  const { open, seen, opened } = fakeApp({
    answer: {
      srv_rear_order_merchant_dishes_flavor_select: rows(),
      [`${cart}_select`]: () => finds.shift()?.(),
      [cart]: ({ data }) => {
        lines.push({ ...(data as Row[])[0], id: 7, create_time: new Date().toISOString() })
        return undefined
      },
    },
  })
  const sheet = await open(PopoverDemo, { data: dish })
  await sheet.addcart(false)
  expect(seen).toEqual(['没有收到答复，请先查看是否已经提交'])
  await sheet.addcart(false)
  expect([lines.length, opened]).toEqual([1, [['payDetailAdd', { cart_id: 7 }]]])
})

it("shows the last reply to an order, on the order's first comment", () => {
  const comments = ['1', '2', '2'].map((order_no) => commentOf({ order_no }))
  const replies = [
    { order_no: '2', comment: '旧' },
    { order_no: '9', comment: '他' },
    { order_no: '2', comment: '新' },
  ]
  expect(withReplies(comments, replies).map(({ revertinfor }) => revertinfor)).toEqual([
    undefined,
    '新',
    undefined,
  ])
})

it.each<[string, Response | undefined, string, boolean]>([
  ['谢'.repeat(30), { state: 'SUCCESS' }, '回复成功', false],
  ['谢'.repeat(31), { state: 'SUCCESS' }, '输入内容过长回复失败', true],
  [' ', { state: 'SUCCESS' }, '回复内容为空回复失败', true],
  ['谢', refusal('不行'), '不行', true],
  ['谢', undefined, '没有收到答复，请稍候再试', true],
])('the reply "%s" with the response %j shows the message %s', async (text, answer, said, canReply) => {
  const { open, seen } = fakeApp({
    replies: { askText: [text] },
    answer: {
      srv_rear_order_merchant_dishes_select: rows(dish),
      srv_rear_order_merchant_dish_evaluated_select: rows({ order_no: 'C1' }),
      srv_rear_order_user_evaluated_select: rows(),
      srv_rear_order_user_evaluated: () => answer,
    },
  })
  const screen = await open(DishesDetailMerchant, { id: 3 })
  await screen.addrevert('C1')
  expect([seen.at(-1), screen.canReply(screen.comments.value![0]!)]).toEqual([said, canReply])
})

it('a comment shows its reply even if the response is lost, as long as the reply is stored', async () => {
  const stored: Row[] = []
  const { open, seen } = fakeApp({
    replies: { askText: ['谢谢'] },
    answer: {
      srv_rear_order_merchant_dishes_select: rows(dish),
      srv_rear_order_merchant_dish_evaluated_select: rows({ order_no: 'C1' }),
      srv_rear_order_user_evaluated_select: () => rows(...stored),
      srv_rear_order_user_evaluated: ({ data }) =>
        void stored.push({ ...(data as Row[])[0], create_time: NewDate(2) }),
    },
  })
  const screen = await open(DishesDetailMerchant, { id: 3 })
  await screen.addrevert('C1')
  expect([seen.at(-1), screen.comments.value]).toMatchObject(['回复成功', [{ revertinfor: '谢谢' }]])
})

it.each([
  [undefined, undefined],
  [refusal('无权限'), [false]],
  [rows({ order_no: 'C1', comment: '谢谢' }), [true]],
])('with %j as the replies, the comments count as answered: %j', async (replies, areAnswered) => {
  const { open } = fakeApp({
    answer: {
      srv_rear_order_merchant_dishes_select: rows(dish),
      srv_rear_order_merchant_dish_evaluated_select: rows({ order_no: 'C1' }),
      srv_rear_order_user_evaluated_select: replies,
    },
  })
  const { comments } = await open(DishesDetailMerchant, { id: 3 })
  expect(comments.value?.map(({ isback }) => isback)).toEqual(areAnswered)
})

it.each([
  ['is stored', rows(), 2],
  ['gets no response', undefined, 2],
  ['is stored after the user has left', hold, 3],
])(
  'a new flavour that %s appears in the edit form, which keeps the typed values',
  async (_, answer, reads) => {
    const flavors = [...Array<Response>(reads - 1).fill(rows()), rows({ id: 1, flavor_name: '辣' })]
    const { open, asked, held } = fakeApp({
      answer: {
        srv_rear_order_merchant_dishes_select: rows(dish),
        srv_rear_order_merchant_dishes_flavor_select: () => flavors.shift(),
        srv_rear_order_merchant_dishes_flavor: () => answer,
      },
    })
    const edit = await open(merchantDishesUpdate, dish)
    edit.field('dish_name').value = '新面'
    const openForm = () => open(merchantDishesFlavorAdd, { dish_no: 'D3', previousPage: edit })
    await (await openForm()).close()
    expect(asked).toHaveLength(2) // nothing was sent, so the edit form reads nothing again
    const add = await openForm()
    void add.onActionClick('apply')
    await settled()
    await add.close()
    await held[0]?.release(rows())
    await settled()
    expect([edit.record.dish_name, edit.list!.rows.length]).toEqual(['新面', 1])
  },
)

it('reads the flavours again if a deletion got no response, and keeps the typed values', async () => {
  const { open } = fakeApp({
    answer: {
      srv_rear_order_merchant_dishes_select: rows(dish),
      srv_rear_order_merchant_dishes_flavor_select: rows({ id: 1, flavor_name: '辣' }),
      srv_rear_order_merchant_dishes_flavor: undefined,
    },
  })
  const edit = await open(merchantDishesUpdate, dish)
  edit.field('dish_price').value = '12'
  await edit.onActionClick('delItem', edit.list!.rows[0])
  await settled()
  expect([edit.record.dish_price, edit.list!.rows.length]).toEqual(['12', 1])
})

it.each([
  ['2020-03-01', '2020-03-01', undefined],
  ['2020-03-02', '2020-03-01', '开始时间不能大于结束时间'],
  ['', '2020-03-01', '开始时间不能为空'],
])('the range from %s to %s gets the error message %s', (start, end, objection) => {
  expect(objectionTo(start, end)).toBe(objection)
})

it('shows and adds up the sales of the last chosen day, even if an older response arrives later', async () => {
  const { open, held } = fakeApp({ answer: () => hold })
  const screen = await open(BusSummaryPage)
  void screen.setSelectData('pre')
  await settled()
  await held[1]!.release(rows({ total_amount: '0.1' }, { total_amount: 0.2, lunch_amount: null }))
  await held[0]!.release(rows({ total_amount: 99 }))
  expect(screen.amountNumSum).toEqual([0, 0, 0, 0.3])
})

it('after a query for several days, the single day shows its own sales again', async () => {
  const { open, asked } = fakeApp({ answer: () => rows({ total_amount: asked.length }) })
  const screen = await open(BusSummaryPage)
  const [first] = asked
  screen.Selected(true)
  screen.Selected(false)
  await settled()
  expect(asked).toEqual([first]) // the table still belongs to the day
  screen.Selected(true)
  await screen.queryDate()
  screen.Selected(false)
  await settled()
  expect([asked.length, asked.at(-1), screen.amountNumSum.at(-1)]).toEqual([3, first, 3])
})

it('reloads the sales when the user returns to the tab, and shows the new day after midnight', async () => {
  vi.useFakeTimers({ toFake: ['Date', 'setInterval'], now: new Date(2024, 2, 5, 11) })
  onTestFinished(() => void vi.useRealTimers())
  const { open, asked } = fakeApp({ answer: () => rows({ total_amount: asked.length }) })
  const screen = await open(BusSummaryPage)
  const comeBack = async (day: number) => {
    vi.setSystemTime(new Date(2024, 2, day, 20))
    vi.advanceTimersByTime(2000)
    await settled()
    const before = asked.length
    screen.ionViewWillEnter()
    await settled()
    expect([asked.length, screen.amountNumSum.at(-1)]).toEqual([before + 1, before + 1])
    return asked.at(-1)!.condition![1]!.value
  }
  expect(await comeBack(5)).toBe('2024-03-05 00:00:00')
  expect(await comeBack(6)).toBe('2024-03-06 00:00:00')
  await screen.setSelectData('pre')
  expect(await comeBack(7)).toBe('2024-3-5 00:00:00')
  for (let days = 0; days < 2; days++) await screen.setSelectData('next') // back to the present day
  expect(await comeBack(8)).toBe('2024-03-08 00:00:00')
})
