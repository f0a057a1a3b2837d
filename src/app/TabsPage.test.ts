import { afterEach, expect, it, vi } from 'vitest'
import { Session } from '../backend/session'
import { fakeApp, refusal, rows } from '../testing/fakeApp'
import { TabsPage } from './TabsPage'

afterEach(() => void vi.useRealTimers().unstubAllGlobals())

it('polls for new notices every minute, pauses in the background, and polls at once on return', async () => {
  const phone = Object.assign(new EventTarget(), { hidden: false })
  vi.stubGlobal('document', phone)
  const turn = (hidden: boolean) => {
    phone.hidden = hidden
    phone.dispatchEvent(new Event('visibilitychange'))
  }
  const { open, asked } = fakeApp({ answer: { srv_mynotice_send_select: rows({ id: 1 }) } })
  vi.useFakeTimers()
  const screen = await open(TabsPage)
  await vi.advanceTimersByTimeAsync(2 * 60_000)
  expect(asked).toHaveLength(2)

  turn(true)
  await vi.advanceTimersByTimeAsync(8 * 3_600_000)
  expect(asked).toHaveLength(2)
  turn(false)
  await vi.advanceTimersByTimeAsync(0)
  expect(asked).toHaveLength(3)

  turn(true)
  await vi.advanceTimersByTimeAsync(60_000)
  screen.end()
  turn(false)
  await vi.advanceTimersByTimeAsync(60_000)
  expect(asked).toHaveLength(3)
})

it.each([
  ['then shows the badge', rows({ id: 1 }), '1'],
  ['does not repeat the login if the school still refuses', refusal('没有权限'), ''],
])('signs in again after a refused poll, and %s', async (_, answer, badge) => {
  let logins = 0
  const { app, open } = fakeApp({
    stored: { login_name: 'T1', login_pwd: 'x' },
    answer: {
      srv_mynotice_send_select: () => (logins ? answer : refusal('登录已失效')),
      qvsyslogin: () => (logins++, { state: 'SUCCESS', qvssocookieid: 'C1' }),
      setssldomiancookie: {},
    },
  })
  app.session.doubt = Session.prototype.doubt
  vi.useFakeTimers()
  const screen = await open(TabsPage)
  await vi.advanceTimersByTimeAsync(10 * 60_000)
  expect([screen.noticeNum, logins]).toEqual([badge, 1])
})

it('does not poll before the phone is online', async () => {
  const window = new EventTarget()
  vi.stubGlobal('window', window)
  vi.stubGlobal('navigator', { onLine: false })
  const { open, asked } = fakeApp()
  vi.useFakeTimers()
  const screen = await open(TabsPage)
  await vi.advanceTimersByTimeAsync(5 * 60_000)
  expect(asked).toEqual([])
  window.dispatchEvent(new Event('online'))
  await vi.advanceTimersByTimeAsync(0)
  expect(asked).toHaveLength(1)
  screen.end()
})
