import { expect, it, onTestFinished, vi } from 'vitest'
import { oneOf, type Row } from '../../backend/records'
import type { Value } from '../../backend/tables'
import { fakeApp, hold, rows, settled } from '../../testing/fakeApp'
import { cartInfo } from './cartInfo'

const line = (id: number, is_choose: Value, more?: Row) => ({
  ...{ id, is_choose, goods_name: '笔', price: 0.1, number: 3, supply_number: 9, ...more },
})

/** The second merchant is closed, and its lines arrive first. Writes get no response, unless `saves` has one. */
async function cartWith(first: Row[], second: Row[], saves: (Row | undefined | typeof hold)[] = []) {
  const fake = fakeApp({
    answer: {
      srv_rear_mall_cart_info_list_select: rows(
        { cart_id: '1,2', merchant_code: 'M1', merchant_state: '正常' },
        { cart_id: '3', merchant_code: 'M2', merchant_name: '烘焙', merchant_state: '打烊' },
      ),
      srv_rear_mall_cart_info_select: hold,
      srv_rear_mall_cart_info: () => saves.shift(),
    },
  })
  const screen = await fake.open(cartInfo)
  await fake.held[1]!.release(rows(...second))
  await fake.held[0]!.release(rows(...first))
  return { ...fake, screen }
}

it('counts and deletes no lines with the tick "false" or "0", and reloads even without a response', async () => {
  const { screen, asked } = await cartWith([line(1, 'true'), line(2, 'false')], [line(3, '0')])
  expect([screen.sumModel, screen.sumNumber, screen.allselected]).toEqual(['0.30', 1, false])
  asked.length = 0
  await screen.deleteTicked()
  expect(asked[0]).toMatchObject({ queryMethod: 'commonDelete', condition: [oneOf('id', '1')] })
  expect(asked[1]!.serviceName).toBe('srv_rear_mall_cart_info_list_select')
})

it('ticking the last unticked line saves its edited quantity, and ticks its merchant and "select all"', async () => {
  const { screen, written, toasts } = await cartWith([line(1, 1), line(2, 0)], [line(3, 1)])
  const group = screen.list.rows[0]!
  group.subCh![1]!.number = 5
  screen.updateToChild(true, group.subCh![1]!, group)
  await settled()
  expect(written('srv_rear_mall_cart_info')).toEqual([{ number: 5, is_choose: true }])
  expect([screen.sumModel, group.pckState, screen.allselected, toasts]).toEqual([
    '1.10',
    true,
    true,
    ['操作失败'],
  ])
})

it.each([
  [line(1, 0), line(3, 0), '您没有勾选！'],
  [line(1, 1), line(3, 1), '抱歉，您勾选的商家[烘焙]已经打烊'],
  [line(1, 1, { supply_number: null }), line(3, 1), '抱歉，您勾选的笔暂时没有货！'],
  [line(1, 1), line(3, 0), ['cartPayAdd', { cart_id: '1' }]],
])('opens the checkout, or tells the user what prevents it (case %#)', async (first, second, outcome) => {
  const { screen, seen } = await cartWith([first], [second])
  await screen.settlement()
  expect(seen).toEqual([outcome])
})

it('opens the checkout only after the quantities on the screen have been saved', async () => {
  const saves = [undefined, undefined, { state: 'SUCCESS' }]
  const { screen, opened, written } = await cartWith([line(1, 1)], [line(3, 0)], saves)
  const [shown] = screen.ticked
  const change = async (number: number) => {
    shown!.number = number
    screen.onItemFinish(shown!)
    await screen.settlement()
  }
  await change(5) // neither the save nor its retry gets a response
  expect(opened).toEqual([])
  await change(6)
  expect(written('srv_rear_mall_cart_info').map(({ number }) => number)).toEqual([5, 5, 6])
  expect(opened).toEqual([['cartPayAdd', { cart_id: '1' }]])
})

it('saves an edited quantity when its line is ticked, and retries before the checkout opens', async () => {
  const edited = line(1, 0, { showFinish: false, number: 5 })
  const saves = [undefined, { state: 'SUCCESS' }]
  const { screen, opened, written } = await cartWith([edited], [line(3, 0)], saves)
  const [group] = screen.list.rows
  screen.updateToChild(true, group!.subCh![0]!, group!)
  await screen.settlement()
  expect(written('srv_rear_mall_cart_info').map(({ number }) => number)).toEqual([5, 5])
  expect(opened).toEqual([['cartPayAdd', { cart_id: '1' }]])
})

it('sends a corrected quantity only after the slow save of the first one has finished', async () => {
  const { screen, held, written, toasts } = await cartWith([line(1, 1)], [line(3, 0)], [hold])
  vi.useFakeTimers()
  onTestFinished(() => void vi.useRealTimers())
  const [shown] = screen.ticked
  for (const number of [5, 1]) {
    shown!.number = number
    screen.onItemFinish(shown!)
    await vi.advanceTimersByTimeAsync(5000)
  }
  const sent = () => written('srv_rear_mall_cart_info').map(({ number }) => number)
  expect([sent(), toasts]).toEqual([[5], []])
  void held.at(-1)!.release({ state: 'SUCCESS' })
  await vi.advanceTimersByTimeAsync(0)
  expect(sent()).toEqual([5, 1])
})

it('does not let a slow quantity save overwrite a later one after the cart was left', async () => {
  const { screen, open, held, written } = await cartWith([line(1, 1)], [line(3, 0)], [hold])
  screen.onItemFinish(Object.assign(screen.ticked[0]!, { number: 5 }))
  await settled()
  const save = held.at(-1)!
  await screen.close()
  const again = await open(cartInfo)
  again.onItemFinish({ ...line(1, 1), number: 1 })
  await settled()
  const sent = () => written('srv_rear_mall_cart_info').map(({ number }) => number)
  expect(sent()).toEqual([5])
  await save.release({ state: 'SUCCESS' })
  expect(sent()).toEqual([5, 1])
})

it('does not retry a failed quantity save after the user has left the cart', async () => {
  const { screen, held, written } = await cartWith([line(1, 1)], [line(3, 0)], [hold])
  screen.onItemFinish(Object.assign(screen.ticked[0]!, { number: 5 }))
  void screen.settlement()
  await settled()
  await screen.close()
  await held.at(-1)!.release(undefined)
  expect(written('srv_rear_mall_cart_info').map(({ number }) => number)).toEqual([5])
})

it('reloads the first cart when a second cart above it is closed', async () => {
  const { open, asked } = await cartWith([line(1, 1)], [line(3, 0)])
  const second = await open(cartInfo)
  asked.length = 0
  await second.close()
  await settled()
  expect(asked[0]!.serviceName).toBe('srv_rear_mall_cart_info_list_select')
})

it('checks out all ticked goods, even while the cart is reloading', async () => {
  const { app, screen, held, opened } = await cartWith([line(1, 1)], [line(3, 0)])
  app.events.publish('to_mall_cartInfolist_refresh') // the user has added a second item
  const tap = screen.settlement()
  expect(screen.isLocked).toBe(true) // otherwise the user could open a shop, and the checkout would cover it
  await settled()
  await held[3]!.release(rows(line(3, 0)))
  expect(opened).toEqual([])
  await held[2]!.release(rows(line(1, 1), line(2, 1)))
  await tap
  expect(opened).toEqual([['cartPayAdd', { cart_id: '1,2' }]])
})

it('shows an error for a merchant whose lines could not be read, and counts them after a retry', async () => {
  const { screen, held } = await cartWith([line(1, 1)], [line(3, 0)])
  void screen.list.refresh()
  await settled()
  await held[2]!.release(rows(line(1, 1)))
  await held[3]!.release()
  const group = screen.list.rows[1]!
  expect([group.reading!.status, screen.sumNumber]).toEqual(['catch', 1])
  void screen.retryLines(group)
  await settled()
  await held[4]!.release(rows(line(3, 1)))
  expect([group.reading!.status, screen.sumNumber]).toEqual(['list', 2])
})
