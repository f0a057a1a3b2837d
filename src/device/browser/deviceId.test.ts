import { expect, it, vi } from 'vitest'

it('a browser that is full has an id, and the same one for each payment', async () => {
  const setItem = () => {
    throw new Error('QuotaExceededError')
  }
  vi.stubGlobal('localStorage', { getItem: () => null, setItem })
  vi.stubGlobal('history', {})
  vi.stubGlobal('addEventListener', () => {})
  const { shell } = (await import('.')).browser
  const id = await shell.deviceId()
  expect(id).toMatch(/^[\w-]{36}$/)
  expect(await shell.deviceId()).toBe(id)
})
