import { afterEach, beforeEach, expect, it, vi } from 'vitest'
import { acs_qrcode_encryArr } from '../../backend/deployment'
import { fakeApp, rows } from '../../testing/fakeApp'
import type { AnswerTable } from '../../testing/fakeNetwork'
import { AcsQrcodePage } from './AcsQrcodePage'

beforeEach(() => vi.useFakeTimers())
afterEach(() => vi.useRealTimers())

async function opened(acs_number_seq?: string, answer: AnswerTable = {}) {
  const { open, kept } = fakeApp({ user: null, stored: { user_id: '1001', acs_number_seq }, answer })
  const page = await open(AcsQrcodePage)
  const number = () => {
    const [, mark, last] = /^1001(.{6})(\d+)$/.exec(page.createdCode)!
    expect(acs_qrcode_encryArr).toContain(mark)
    expect(kept.acs_number_seq).toBe(last)
    return Number(last)
  }
  return { page, number }
}

it.each([
  [undefined, 2],
  ['0', 2],
  ['41', 42],
])('after the stored number %s, the next code has the number %i', async (last, next) => {
  expect((await opened(last)).number()).toBe(next)
})

it('replaces its code if the server reports that the gates have seen a higher number', async () => {
  const { number } = await opened('41', { srv_qrcode_content_select: rows({ qrcontent: '99' }) })
  expect(number()).toBe(100)
})

it('makes a new code every minute, but only while the screen is visible', async () => {
  const { page, number } = await opened('41')
  await vi.advanceTimersByTimeAsync(59_999)
  expect(number()).toBe(42)
  await vi.advanceTimersByTimeAsync(2_001)
  expect(number()).toBe(43)

  page.ionViewDidLeave()
  await vi.advanceTimersByTimeAsync(600_000)
  expect(number()).toBe(43)
  page.ionViewWillEnter()
  await vi.advanceTimersByTimeAsync(2_000)
  expect(number()).toBe(44)

  page.end()
  await vi.advanceTimersByTimeAsync(600_000)
  expect(number()).toBe(44)
})
