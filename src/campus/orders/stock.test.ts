import { expect, it } from 'vitest'
import { fakeApp, hold, refusal, rows, settled } from '../../testing/fakeApp'
import { moveStock, resumeMovements, type Movement } from './stock'

const stock = 'srv_rear_mall_goods_supply_number'
const sold: Movement = { order_id: 7, is_parent: '否', order_details_code: '', io_mode: '下单' }

it.each([
  [2, 'never arrived', rows()],
  [1, 'has arrived', rows({ order_id: 7 })],
  [1, 'may have arrived', refusal('无权限')],
])('silently sends a stock movement %d times if the first request %s', async (times, _, found) => {
  const answers = [undefined, { state: 'SUCCESS' }]
  const { app, written, seen } = fakeApp({
    answer: { [stock]: () => answers.shift(), [`${stock}_select`]: found },
  })
  await moveStock(app, sold)
  for (let list = 0; list < 2; list++) await resumeMovements(app)
  expect([written(stock), seen]).toEqual([Array(times).fill(sold), []])
})

it('sends the stock movement of a cancellation again if the server has only that of the sale', async () => {
  const returned: Movement = { ...sold, io_mode: '退单' }
  const answers = [undefined, { state: 'SUCCESS' }]
  const { app, written } = fakeApp({
    answer: {
      [stock]: () => answers.shift(),
      [`${stock}_select`]: ({ condition }) =>
        condition!.some(({ value }) => value === '退单') ? rows() : rows({ ...sold }),
    },
  })
  await moveStock(app, returned)
  await resumeMovements(app)
  expect(written(stock)).toEqual([returned, returned])
})

it('sends a stock movement once, even if two screens ask for it', async () => {
  const { app, written } = fakeApp({ answer: { [stock]: { state: 'SUCCESS' } } })
  for (let screen = 0; screen < 2; screen++) await moveStock(app, sold)
  expect(written(stock)).toEqual([sold])
})

it('does not repeat a stock movement if an order list opens while it is being sent', async () => {
  const { app, asked, held } = fakeApp({ answer: { [stock]: hold } })
  void moveStock(app, sold)
  await settled()
  const list = resumeMovements(app)
  await held[0]!.release({ state: 'SUCCESS' })
  await list
  await resumeMovements(app)
  expect(asked).toHaveLength(1)
})
