import { expect, it, onTestFinished, vi } from 'vitest'
import type { Row } from '../../backend/records'
import { walletOf } from '../../campus/wallet/service'
import { fakeApp, hold, refusal, rows, settled, type Setup } from '../../testing/fakeApp'
import type { AnswerTable } from '../../testing/fakeNetwork'
import { cartPayAdd } from './cartPayAdd'
import { noDiscount } from './discounts'

const orders = 'srv_rear_mall_order_basic'
const packet = { preferential_type: '满减', face_value: 5, use_option_start: 41, use_option_end: 99 }

/** Two pieces at 20 yuan, a delivery fee of 2, and a red packet of 5 for totals of at least 41. Payments succeed. */
async function checkout(changes?: AnswerTable, replies?: Setup['replies']) {
  const fake = fakeApp({
    replies,
    answer: {
      srv_rear_mall_cart_info_list_select: rows({
        ...{ cart_id: '12', merchant_code: 'M1', merchant_state: '正常', total_amount: 40, delivery_fee: 2 },
      }),
      srv_rear_mall_cart_info_select: rows({
        id: 12,
        goods_code: 'G1',
        price: 20,
        number: 2,
        supply_number: 9,
      }),
      srv_rear_mall_delivery_address_select: rows({ id: 1, regional_name: '1号楼', delivery_address: '301' }),
      srv_rear_mall_coupon_eshop_select: rows(),
      srv_rear_mall_user_coupon_select: ({ condition }) =>
        condition![1]!.value === '否' ? rows(packet) : rows(),
      [orders]: { state: 'SUCCESS', ids: [{ id: 7 }] },
      [`${orders}_select`]: { order_code: 'O7' },
      ...changes,
    },
  })
  const payment = vi.spyOn(walletOf(fake.app), 'order_Payment').mockImplementation(async (_, onEnd) => {
    await onEnd?.({ resultCode: 'SUCCESS' })
    return { resultCode: 'SUCCESS' }
  })
  const screen = await fake.open(cartPayAdd, { cart_id: '12', updateNum: true })
  const group = screen.resultscModel[0]!
  return { ...fake, screen, payment, group, line: screen.lines[0]! }
}

it('places, pays and shows one order, however often the button is tapped', async () => {
  const { screen, held, written, seen, payment } = await checkout({ [orders]: hold })
  const first = screen.settlement()
  await screen.settlement()
  await settled()
  await held[0]!.release({ state: 'SUCCESS', ids: [{ id: 7 }] })
  await first
  await screen.settlement()
  expect(written(orders)).toMatchObject([
    { order_amount: '37.00', delivery_address: '1号楼301', is_parent: '否' },
  ])
  expect(payment.mock.calls.map(([arg]) => arg)).toEqual([{ app_id: '020', orderId: 7 }])
  expect(seen).toEqual(['下单成功!', ['orderBasicDetail', { order_code: 'O7' }], 'closed'])
})

it('opens the order list instead of a payment if the response contains no order id', async () => {
  const { screen, opened, payment } = await checkout({ [orders]: { state: 'SUCCESS' } })
  await screen.settlement()
  expect([payment.mock.calls, opened]).toEqual([[], [['orderBasicList', { data_type: '', data_sq: 1 }]]])
})

it('a refused order can be sent again, and its cart lines stay', async () => {
  const { screen, toasts, asked, written } = await checkout({ [orders]: refusal('库存不足') })
  await screen.settlement()
  await screen.settlement()
  expect([toasts, written(orders).length]).toEqual([['库存不足', '库存不足'], 2])
  expect(asked.filter(({ queryMethod }) => queryMethod === 'commonDelete')).toEqual([])
})

const platform = { ...packet, face_value: 3, coupon_serial_no: 'H1', use_option_start: 30 }

it.each([
  [['配送'], '34.00'],
  [['自取'], '37.00'], // without the delivery fee, the total is too low for the merchant's red packet
  [['自取', '配送'], '34.00'],
  [['-'], '22.00'], // too low for the platform's red packet as well
  [['-', '+'], '34.00'],
  [['自取', '-', '配送', '+'], '34.00'],
])('after the taps %j the price is %s, before and after the red packets reload', async (taps, price) => {
  const { screen, group, line } = await checkout({
    srv_rear_mall_user_coupon_select: ({ condition }) =>
      rows(condition![1]!.value === '否' ? packet : platform),
  })
  for (const tap of taps) {
    if (tap === '+') screen.itemPlus(group, line)
    else if (tap === '-') screen.itemMins(group, line)
    else screen.onItemFinish(group, line, tap)
  }
  expect(screen.sums.sumModel).toBe(price)
  await settled()
  expect(screen.sums.sumModel).toBe(price)
})

it.each([
  ['before', '57.00'],
  ['after', '62.00'],
])('a discount that was declined %s a change of the quantity leaves %s to pay', async (when, price) => {
  const { screen, group, line } = await checkout(undefined, { popover: () => noDiscount })
  if (when === 'before') await screen.selectDiscountsDialog(group)
  screen.itemPlus(group, line)
  if (when === 'after') await screen.selectDiscountsDialog(group)
  expect(screen.sums.sumModel).toBe(price) // also before the red packets have been read again
  await settled()
  expect(screen.sums.sumModel).toBe(price)
})

it('puts delivered goods and goods for pickup into one order, with the address and the depot', async () => {
  const { screen, app, written, toasts } = await checkout({
    srv_rear_mall_cart_info_list_select: rows(
      { cart_id: '12', merchant_state: '正常' },
      { cart_id: '13', merchant_state: '正常' },
    ),
  })
  const [, other] = screen.resultscModel
  screen.onItemFinish(other!, other!.subCh[0]!, '自取')
  await screen.settlement()
  expect(toasts).toEqual(['您还没有选择仓库地址!'])
  app.events.publish('to_cartPayadd_sel_depotaddress', { depot_code: 'D1', depot_name: '驿站' })
  app.events.publish('to_cartPayadd_sel_address', { delivery_address: '东门' })
  await screen.settlement()
  const [{ delivery_address, child_data_list }] = written(orders) as [Row]
  const lines = child_data_list[0].data.map((order: Row) => order.child_data_list[0].data[0])
  expect([delivery_address, lines.map(({ depot_code }: Row) => depot_code)]).toEqual([
    '东门',
    [undefined, 'D1'],
  ])
})

it('asks for an address if the entered one is blank', async () => {
  const empty = { id: 3, receive_name: '', regional_name: null, delivery_address: ' ' }
  const { screen, app, toasts } = await checkout({ srv_rear_mall_delivery_address_select: rows(empty) })
  app.events.publish('to_cartPayadd_add_address', 3)
  await settled()
  await screen.settlement()
  expect(toasts).toEqual(['您还没有选择收货地址!'])
})

it('waits for the red packets, and orders without them only at the second tap', async () => {
  const found = await checkout({ srv_rear_mall_user_coupon_select: hold })
  const settling = found.screen.settlement()
  await settled()
  expect(found.written(orders)).toEqual([])
  for (const { release } of found.held) await release(rows(packet))
  await settling
  expect(found.written(orders)).toMatchObject([{ order_amount: '37.00', discount_amount: '5.00' }])

  const lost = await checkout({ srv_rear_mall_user_coupon_select: hold })
  const first = lost.screen.settlement()
  await settled()
  for (const { release } of lost.held) await release()
  await first
  expect([lost.seen, lost.written(orders)]).toEqual([['优惠信息没有读到，请确认金额后再提交'], []])
  await lost.screen.settlement()
  expect(lost.written(orders)).toMatchObject([{ order_amount: '42.00' }])
})

it('waits for the default address before it sends the order', async () => {
  const { screen, held, written } = await checkout({ srv_rear_mall_delivery_address_select: hold })
  const settling = screen.settlement()
  await held[0]!.release(rows({ id: 1, delivery_address: '301' }))
  await settling
  expect(written(orders)).toMatchObject([{ delivery_address: '301' }])
})

it('moves the delivery to the next day if its slot has ended, and orders only at the second tap', async () => {
  vi.useFakeTimers({ toFake: ['Date'], now: new Date(2026, 11, 31, 9, 30) })
  onTestFinished(() => void vi.useRealTimers())
  const { screen, toasts, written } = await checkout()
  vi.setSystemTime(new Date(2026, 11, 31, 14))
  await screen.settlement()
  expect([toasts, written(orders)]).toEqual([['配送时间有变化，请确认后再提交'], []])
  await screen.settlement()
  expect(written(orders)).toMatchObject([{ delivery_date: '2027-1-1', delivery_time: '11:00-13:00' }])
})

it('does not order if the price rises after the tap, while the address is still loading', async () => {
  const packets = [rows(packet), hold]
  const { screen, group, line, held, seen, written } = await checkout({
    srv_rear_mall_delivery_address_select: hold,
    srv_rear_mall_user_coupon_select: ({ condition }) =>
      condition![1]!.value === '否' ? packets.shift() : rows(),
  })
  screen.itemPlus(group, line)
  const settling = screen.settlement()
  await settled()
  const [address, offers] = held
  await offers!.release(rows()) // the packet is gone
  await address!.release(rows({ id: 1, delivery_address: '301' }))
  await settling
  expect([seen, written(orders)]).toEqual([['金额有变化，请确认后再提交'], []])
})

it('a late default address does not replace the chosen one, and a deleted one is dropped', async () => {
  const { screen, app, held } = await checkout({ srv_rear_mall_delivery_address_select: hold })
  app.events.publish('to_cartPayadd_sel_address', { id: 2, delivery_address: '东门' })
  await held[0]!.release(rows({ id: 1, delivery_address: '301' }))
  app.events.publish('to_cartPayadd_delete_address', 1)
  expect(screen.currAddress?.delivery_address).toBe('东门')
  app.events.publish('to_cartPayadd_delete_address', '2')
  expect(screen.currAddress).toBeUndefined()
})

it('offers a retry if the cart could not be read', async () => {
  const answers = [undefined, rows({ cart_id: '12' })]
  const { open } = fakeApp({
    answer: {
      srv_rear_mall_cart_info_list_select: () => answers.shift(),
      srv_rear_mall_cart_info_select: rows(),
    },
  })
  const screen = await open(cartPayAdd, { cart_id: '12' })
  expect(screen.groups.status).toBe('catch')
  await screen.groups.retry()
  expect(screen.resultscModel).toMatchObject([{ cart_id: '12' }])
})

it('shows no total until the cart lines have been read, because the fees depend on them', async () => {
  const { screen, held } = await checkout({ srv_rear_mall_cart_info_select: hold })
  expect(screen.groups.status).toBe('loading')
  await held[0]!.release(rows({ id: 12, price: 20, number: 2 }))
  expect([screen.groups.status, screen.sums.sumModela]).toEqual(['list', '2.00'])
})

it('fails if the lines of a merchant cannot be read, and shows no red packets before they are read', async () => {
  const lost = await checkout({ srv_rear_mall_cart_info_select: undefined })
  expect(lost.screen.groups.status).toBe('catch')

  const { screen, group, held } = await checkout({ srv_rear_mall_user_coupon_select: hold })
  expect([group.offers!.status, screen.AllDiscountList.status]).toEqual(['loading', 'loading'])
  for (const { release } of held) await release()
  expect([group.offers!.status, screen.AllDiscountList.status]).toEqual(['catch', 'catch'])
})
