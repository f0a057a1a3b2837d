import { expect, it } from 'vitest'
import { adding, type Row } from '../../backend/records'
import { anyTable } from '../../backend/tables'
import { fakeApp, rows } from '../../testing/fakeApp'
import { placeOrder } from './placing'

const orders = 'srv_rear_mall_order_basic'
const known = { create_user: 'T1', merchant_code: 'M1', pay_method: '在线支付' }
const order = { ...known, order_amount: '37.00', order_status: '待付款' }

/** Whether the request gets lost, or only its response. */
type Loss = 'request' | 'answer' | undefined

/** A fake server with orders and a cart. `losses` says what gets lost, request by request; later ones succeed. */
function shop(losses: { order?: Loss[]; search?: Loss[]; cart?: Loss[] }, alert?: number[]) {
  const stored: Row[] = []
  const cart = new Set(['12', '13', '14'])
  const answered = <Answer>(kind: keyof typeof losses, store: () => Answer): Answer | undefined => {
    const loss = losses[kind]?.shift()
    const answer = loss === 'request' ? undefined : store()
    return loss ? undefined : answer
  }
  const fake = fakeApp({
    replies: alert && { alert },
    answer: {
      [orders]: ({ data }) =>
        answered('order', () => {
          const id = stored.length + 7
          stored.push({ ...(data as Row[])[0], id, create_time: new Date().toISOString() })
          return { state: 'SUCCESS', ids: [{ id }] }
        }),
      [`${orders}_select`]: () => answered('search', () => rows(...stored.toReversed())),
      srv_rear_mall_cart_info: ({ condition }) =>
        answered('cart', () => {
          for (const id of String(condition![0]!.value).split(',')) cart.delete(id)
          return { state: 'SUCCESS' }
        }),
    },
  })
  async function place(...lines: string[]) {
    fake.seen.length = 0
    const answer = await placeOrder(fake.app, adding(anyTable(orders), [order]), lines)
    return { id: answer?.ids?.[0]?.id, told: fake.seen[0], orders: stored.length, cart: [...cart].join() }
  }
  return { place, stored }
}

const madeBefore = expect.stringContaining('的提交已经成功，没有重复提交')
const mayRepeat = expect.stringContaining('仍要再次提交吗')

it('finds an order whose response got lost, and removes its goods from the cart', async () => {
  const { place } = shop({ order: ['answer'] })
  expect(await place('12', '13')).toEqual({ id: 7, told: '下单成功!', orders: 1, cart: '14' })
})

it.each<[string, Loss, Row, Awaited<ReturnType<ReturnType<typeof shop>['place']>>]>([
  ['asks the user first', 'answer', {}, { id: undefined, told: mayRepeat, orders: 1, cart: '12,13,14' }],
  [
    'sends it if the first one never arrived',
    'request',
    {},
    { id: 7, told: '下单成功!', orders: 1, cart: '' },
  ],
  [
    'asks the user first, also if the first one may have been paid since',
    'answer',
    { order_status: '准备中' },
    { id: undefined, told: mayRepeat, orders: 1, cart: '12,13,14' },
  ],
  [
    'asks the user first if the server returns no creation time',
    'answer',
    { create_time: null },
    { id: undefined, told: mayRepeat, orders: 1, cart: '12,13,14' },
  ],
  [
    'sends it if the buyer has cancelled the first one',
    'answer',
    { order_status: '关闭' },
    { id: 8, told: '下单成功!', orders: 2, cart: '' },
  ],
])('when an order got no response and is repeated with more goods, %s', async (_, loss, since, expected) => {
  const { place, stored } = shop({ order: [loss], search: ['request'] }, [0, 0])
  expect(await place('12', '13')).toMatchObject({ id: undefined, cart: '12,13,14' })
  Object.assign(stored[0] ?? {}, since)
  expect(await place('12', '13', '14')).toEqual(expected)
})

it('does not order goods again that could not be removed from the cart', async () => {
  const { place } = shop({ cart: ['request'] })
  expect(await place('12')).toMatchObject({ id: 7, cart: '12,13,14' })
  expect(await place('12')).toEqual({ id: 7, told: madeBefore, orders: 1, cart: '13,14' })
})

it('does not order the same cart lines again from a second checkout', async () => {
  const { place } = shop({})
  await place('12')
  expect(await place('12')).toMatchObject({ id: 7, orders: 1 })
})

it('does not mistake an earlier unpaid order for the one that never arrived', async () => {
  const { place } = shop({ order: [undefined, 'request'] })
  expect(await place('12')).toMatchObject({ id: 7, orders: 1 })
  expect(await place('13')).toMatchObject({ id: undefined, cart: '13,14' })
})

it("does not ask before it repeats an order that never arrived, even if yesterday's was the same", async () => {
  const { place, stored } = shop({ order: ['request'] })
  const yesterday = new Date(Date.now() - 24 * 60 * 60 * 1000).toISOString()
  stored.push({ ...order, order_status: '已完成', create_time: yesterday })
  await place('12')
  expect(await place('12')).toMatchObject({ told: '下单成功!', orders: 2 })
})
