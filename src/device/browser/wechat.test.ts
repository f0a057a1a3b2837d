import { expect, it, vi } from 'vitest'

it.each([
  ['127.0.0.1', true],
  ['app.school.example', false],
])('a browser at %s offers simulated payments by WeChat: %s', async (hostname, isOffered) => {
  vi.stubGlobal('location', { hostname })
  vi.stubGlobal('history', {})
  vi.stubGlobal('addEventListener', () => {})
  const { browser } = await import('.')
  expect(await browser.wechat.isInstalled()).toBe(isOffered)
})
