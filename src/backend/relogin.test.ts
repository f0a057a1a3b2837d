import { expect, it, onTestFinished, vi } from 'vitest'
import { fakeApp, hold, rows, settled } from '../testing/fakeApp'
import { patience } from './http'

const qvsyslogin = { state: 'SUCCESS', qvssocookieid: 'C1' }
const welcome = { qvsyslogin, setssldomiancookie: {} }
const stored = { login_school: 'KESTU', pay_signkey: 'K', acs_number_seq: '41' }

it.each([
  ['keeps the payment key and gate counter of the same user', rows({ user_number: 'T1' }), ['K', '41']],
  [
    'deletes the payment key and gate counter of another user',
    rows({ user_number: 'S2' }),
    [undefined, undefined],
  ],
  [
    'deletes the payment key and gate counter if the account cannot be read',
    undefined,
    [undefined, undefined],
  ],
])('a login by phone number %s', async (_, account, kept) => {
  const { app } = fakeApp({ stored, answer: { ...welcome, userService_select: account } })
  expect(await app.login.login('13800000001', 'x', 'KESTU')).toEqual(qvsyslogin)
  await settled()
  expect([await app.stored.get('pay_signkey'), await app.stored.get('acs_number_seq')]).toEqual(kept)
})

it('treats the same user number at another school as another user', async () => {
  const { app, kept } = fakeApp({ stored, answer: welcome })
  await app.login.login('T1', 'x', 'TAVRO')
  expect([kept.login_school, kept.pay_signkey]).toEqual(['TAVRO', undefined])
})

it('keeps the device token if the answer has none', async () => {
  const answer = { ...welcome, qvsyslogin: { ...qvsyslogin, otherInfo: {} } }
  const { app, kept } = fakeApp({ stored: { ...stored, login_dev_token: 'D' }, answer })
  await app.login.login('T1', 'x', 'KESTU')
  expect(kept.login_dev_token).toBe('D')
})

it.each([
  ['password is being checked', { qvsyslogin: hold }, qvsyslogin],
  ['account is being read', { userService_select: hold }, rows({ user_number: 'T1' })],
] as const)('does not complete a login if the user data is cleared while the %s', async (_, slow, answer) => {
  const { app, held, sent } = fakeApp({ stored, answer: { ...welcome, ...slow } })
  const login = app.login.login('13800000001', 'x', 'KESTU')
  await settled()
  const before = sent.length
  await app.login.clearSysCache()
  await held[0]!.release(answer)
  expect([await login, await app.stored.get('login_pwd')]).toEqual([undefined, undefined])
  expect(sent).toHaveLength(before) // another request could run in the next user's session
})

it('stops waiting for servers that are slow to register the session, but does not abort the requests', async () => {
  vi.useFakeTimers()
  onTestFinished(() => void vi.useRealTimers())
  const { app } = fakeApp({ answer: () => hold })
  const requests = vi.spyOn(globalThis, 'fetch')
  const spread = app.session.regSsoCookie('C1')
  await vi.advanceTimersByTimeAsync(patience)
  expect(await spread).toBe(false)
  await vi.advanceTimersByTimeAsync(60_000)
  expect(requests.mock.calls.map(([, init]) => !!init?.signal?.aborted)).toEqual([false, false, false, false])
})
