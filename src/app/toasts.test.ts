import { afterEach, beforeEach, expect, it, vi } from 'vitest'
import { Toasts } from './toasts'

beforeEach(() => void vi.useFakeTimers())
afterEach(() => void vi.useRealTimers().unstubAllGlobals())

it('lets an outcome stand its full time, then shows the latest remark that has waited', () => {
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
  ['what was told meanwhile', 0, '支付成功'],
  ['what he had no time to read', 100, '支付成功'],
  ['nothing twice', 1000, undefined],
])('who takes his phone up again reads %s', (_, timeInSight, text) => {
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
