import { afterEach, beforeEach, expect, it, vi } from 'vitest'
import { Toasts } from './toasts'

beforeEach(() => void vi.useFakeTimers())
afterEach(() => void vi.useRealTimers().unstubAllGlobals())

it('shows the outcome of a write for its full time, then the latest message of a read', () => {
  const toasts = new Toasts()
  const after = (milliseconds: number) => {
    vi.advanceTimersByTime(milliseconds)
    return toasts.shown?.text
  }
  toasts.mention('加载中')
  toasts.tell('充值失败')
  toasts.mention('查询成功')
  expect(after(1900)).toBe('充值失败')
  toasts.tell('修改成功')
  toasts.mention('没有您的通讯录信息')
  expect(after(1900)).toBe('修改成功')
  expect(after(200)).toBe('没有您的通讯录信息')
  toasts.mention('暂无数据')
  expect(after(1900)).toBe('暂无数据')
  expect(after(200)).toBeUndefined()
})

it.each([
  ['shows a toast that arrived while the app was in the background', 0, '支付成功'],
  ['shows a toast again that was not visible long enough', 100, '支付成功'],
  ['does not show a toast again that the user has read', 1000, undefined],
])('on return to the foreground, %s', (_, timeInSight, text) => {
  const toasts = new Toasts()
  const turn = (hidden: boolean) => vi.stubGlobal('document', { hidden })
  turn(!timeInSight)
  toasts.tell('支付成功')
  vi.advanceTimersByTime(timeInSight)
  turn(true)
  vi.advanceTimersByTime(60_000)
  turn(false)
  toasts.resume()
  vi.advanceTimersByTime(1900)
  expect(toasts.shown?.text).toBe(text)
  vi.advanceTimersByTime(200)
  expect(toasts.shown).toBeUndefined()
})
