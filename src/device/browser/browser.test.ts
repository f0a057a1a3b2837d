import { beforeEach, expect, it, vi } from 'vitest'

beforeEach(() => {
  vi.stubGlobal('history', {})
  vi.stubGlobal('addEventListener', () => {})
})

it.each([
  ['127.0.0.1', true],
  ['app.school.example', false],
])('a browser at %s offers simulated payments by WeChat: %s', async (hostname, isOffered) => {
  vi.stubGlobal('location', { hostname })
  const { browser } = await import('.')
  expect(await browser.wechat.isInstalled()).toBe(isOffered)
})

it('a browser that is full has an id, and the same one for each payment', async () => {
  const setItem = () => {
    throw new Error('QuotaExceededError')
  }
  vi.stubGlobal('localStorage', { getItem: () => null, setItem })
  const { shell } = (await import('.')).browser
  const id = await shell.deviceId()
  expect(id).toMatch(/^[\w-]{36}$/)
  expect(await shell.deviceId()).toBe(id)
})
