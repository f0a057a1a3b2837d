import { expect, onTestFinished, test, vi } from 'vitest'
import { open } from './open'
import type { Row } from './query'
import { askerAt } from './testing'

test('after a restart of the demo school, a new order does not get the id of an earlier one', () => {
  vi.useFakeTimers({ toFake: ['Date'] })
  onTestFinished(() => void vi.useRealTimers())
  const order = () => {
    const data = [{ merchant_code: 'M3001', pay_method: '现场收费', order_amount: 5 }]
    const query = { serviceName: 'srv_rear_mall_order_basic', data }
    return (askerAt(open()[0]!)('S2002', 'commonAdd', query).ids as Row[])[0]!.id
  }
  const earlier = order()
  vi.advanceTimersByTime(5000)
  expect(order()).not.toBe(earlier)
})
