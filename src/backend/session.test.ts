import { describe, expect, it, onTestFinished, vi } from 'vitest'
import { reactive } from 'vue'
import { fakeApp, hold, refusal, rows, settled } from '../testing/fakeApp'
import type { Answer, AnswerTable } from '../testing/fakeNetwork'
import { patience } from './http'
import { Session } from './session'

const welcome = { qvsyslogin: { state: 'SUCCESS', qvssocookieid: 'C1' }, setssldomiancookie: {} }
const signedIn = ['qvsyslogin', ...Array<string>(4).fill('setssldomiancookie')]
const read = { serviceName: 'srv_a_select', queryMethod: 'select' }
const write = { serviceName: 'srv_a', queryMethod: 'add', data: [{}] }

/** A user who has signed in earlier, in an app that has just started. */
function start(answers: AnswerTable) {
  const stored = { login_name: 'T1', login_pwd: 'x', user_number: 'T1', user_id: '7' }
  const fake = fakeApp({ user: null, stored, answer: { ...welcome, ...answers } })
  Object.assign(fake.app.session, { standing: 'unknown', doubt: Session.prototype.doubt })
  /** Returns the requests since the last call, by service or path. */
  const asked = () =>
    fake.sent.splice(0).map(({ address, body }) => body.serviceName ?? new URL(address).pathname.slice(1))
  return { ...fake, asked }
}

it('requests wait for a login, and share it if several are sent at once', async () => {
  const { app, asked } = start({ srv_a_select: rows(), srv_a: rows() })
  await Promise.all([app.api.select(read), app.session.autologin(), app.api.post(write)])
  expect(asked()).toEqual([...signedIn, 'srv_a_select', 'srv_a'])
})

it.each(['qvsyslogin', 'setssldomiancookie'] as const)(
  'signs in again if %s got no response',
  async (lost) => {
    let isLost = true
    const { app, asked } = start({ srv_a_select: rows(), [lost]: () => (isLost ? undefined : welcome[lost]) })
    const hear = vi.fn()
    app.events.subscribe('signed_in', hear)
    hear.mockImplementationOnce(() => void app.api.select(read)) // as the home tab does, without another login
    expect(await app.session.autologin()).toBe(false)
    asked()
    isLost = false
    expect(await app.api.select(read)).toEqual(rows())
    await settled()
    expect([asked(), hear.mock.calls.length]).toEqual([[...signedIn, 'srv_a_select', 'srv_a_select'], 1])
  },
)

it.each([
  ['reads', 3, ['srv_a_select', 'srv_a_select', ...signedIn, 'srv_a_select', 'srv_a_select'], []],
  ['writes, which are never repeated', 3, ['srv_a', 'srv_a'], signedIn],
  [
    'reads with status 401',
    3,
    ['srv_a_select', 'srv_a_select', ...signedIn, 'srv_a_select', 'srv_a_select'],
    [],
  ],
  ['reads in a fresh session', 1, ['srv_a_select', 'srv_a_select'], ['srv_a_select', ...signedIn]],
])(
  'signs in again if the session has expired and the school refuses two %s',
  async (what, minutes, first, then) => {
    vi.useFakeTimers({ toFake: ['Date'] })
    onTestFinished(() => void vi.useRealTimers())
    let isEnded = false
    const ended = what.includes('status') ? new Response('', { status: 401 }) : refusal('登录已失效')
    const serve = () => (isEnded ? ended : rows())
    const qvsyslogin = () => {
      isEnded = false
      return welcome.qvsyslogin
    }
    const { app, asked } = start({ srv_a_select: serve, srv_a: serve, qvsyslogin })
    await app.api.select(read)
    asked()
    vi.setSystemTime(Date.now() + minutes * 60_000)
    isEnded = true
    const send = () => (what.startsWith('writes') ? app.api.post(write) : app.api.select(read))
    await Promise.all([send(), send()])
    expect(asked()).toEqual(first)
    vi.setSystemTime(Date.now() + 1000)
    expect(await send()).toEqual(rows())
    expect(asked().slice(0, -1)).toEqual(then)
  },
)

it('signs in again after an expired session, even if the phone clock was set back by an hour', async () => {
  vi.useFakeTimers({ toFake: ['Date'] })
  onTestFinished(() => void vi.useRealTimers())
  let isEnded = false
  const { app } = start({
    srv_a_select: () => (isEnded ? refusal('登录已失效') : rows()),
    qvsyslogin: () => ((isEnded = false), welcome.qvsyslogin),
  })
  await app.api.select(read)
  vi.setSystemTime(Date.now() - 60 * 60_000)
  isEnded = true
  expect(await app.api.select(read)).toEqual(rows())
})

it('registers the session with the wallet again if the first registration got no response', async () => {
  vi.useFakeTimers()
  onTestFinished(() => void vi.useRealTimers())
  const wallet: (object | undefined)[] = [undefined, {}]
  const { app } = start({
    setssldomiancookie: (_, address) => (address.startsWith('http://pay') ? wallet.shift() : {}),
  })
  await reactive({ api: app.api }).api.select(read) // through a reactive proxy, as in a screen
  await vi.advanceTimersByTimeAsync(60_000)
  expect(wallet).toEqual([])
})

it('registers the session with the wallet even if the next background login gets no response', async () => {
  vi.useFakeTimers()
  onTestFinished(() => void vi.useRealTimers())
  const told: unknown[] = []
  let logins = 0
  const { app } = start({
    qvsyslogin: () => ({ state: 'SUCCESS', qvssocookieid: `C${++logins}` }),
    setssldomiancookie: (_, address) => {
      const isFirst = address.endsWith('=C1')
      if (!address.startsWith('http://pay')) return isFirst ? {} : undefined
      return logins > 1 && isFirst ? (told.push('C1'), {}) : undefined
    },
  })
  await app.session.autologin()
  app.session.distrust()
  void app.session.autologin()
  await vi.advanceTimersByTimeAsync(60_000)
  expect(told).toEqual(['C1'])
})

it.each(['confirmed', 'begun'])(
  'stops registering the session if the user signs out after a login was %s',
  async (how) => {
    vi.useFakeTimers()
    onTestFinished(() => void vi.useRealTimers())
    const { app, asked } = start({
      setssldomiancookie: async (_, address) => {
        await new Promise((resolve) => setTimeout(resolve, 1000))
        return address.startsWith('http://pay') ? undefined : {}
      },
    })
    void app.session.autologin()
    await vi.advanceTimersByTimeAsync(how === 'begun' ? 500 : 1500)
    await app.login.exitSys()
    asked()
    await vi.advanceTimersByTimeAsync(60_000)
    expect(asked()).not.toContain('setssldomiancookie')
  },
)

describe('every server knows the new user', () => {
  /**
   * Each server knows the user whose registration it has answered last. `delays` has the response times by server and
   * user, such as "main S1". `missed` is a server and a user whose second registration gets no response.
   */
  function slowSchool(delays: Record<string, number>, missed?: string) {
    vi.useFakeTimers()
    onTestFinished(() => void vi.useRealTimers())
    const known: Record<string, string> = {}
    const writers: unknown[] = []
    let times = 0
    const { app, kept } = start({
      qvsyslogin: ({ user_number }) => ({ state: 'SUCCESS', qvssocookieid: user_number }),
      setssldomiancookie: async (_, address) => {
        const { host, searchParams } = new URL(address)
        const user = searchParams.get('QVSSOCOOKIEID')!
        if (`${host} ${user}` === missed && ++times === 2) return hold
        await new Promise((resolve) => setTimeout(resolve, delays[`${host} ${user}`] ?? 100))
        known[host] = user
        return {}
      },
      srv_a: () => (writers.push(known.main), rows()),
      userService_select: () => rows({ uid: known.main }),
    })
    kept.login_name = 'S1'
    const writesAsNewUser = async () => {
      void app.api.post(write)
      await vi.advanceTimersByTimeAsync(60_000)
      expect([writers, known]).toEqual([['S2'], { main: 'S2', third: 'S2', pay: 'S2', o2o: 'S2' }])
    }
    return { app, known, writesAsNewUser }
  }

  it("even if the previous user's login timed out and is answered later", async () => {
    const late = 2 * patience
    const { app, known, writesAsNewUser } = slowSchool({ 'main S1': late, 'third S1': late, 'pay S1': late })
    const unanswered = app.login.login('S1', 'y', 'X')
    await vi.advanceTimersByTimeAsync(patience)
    expect(await unanswered).toBeUndefined()
    void app.login.login('S2', 'y', 'X')
    await vi.advanceTimersByTimeAsync(patience)
    expect(known.main).toBe('S1')
    await writesAsNewUser()
  })

  it.each<[string, Record<string, number>, ('again' | 'main S2')?]>([
    ['the wallet, before the main server knows the new user', { 'pay S1': 3000, 'main S2': 3000 }],
    ['two servers', { 'main S1': 9000, 'third S1': 8000, 'third S2': 3000 }],
    ['the main server and then the wallet', { 'main S1': 5000, 'pay S1': 6000 }],
    ['the main server, during the next login of the new user', { 'main S1': 9000, 'main S2': 4500 }, 'again'],
    ['two servers, just before and just after the next write', { 'third S1': 9450, 'main S1': 9550 }],
    ['the main server, which then does not respond to the correction', { 'main S1': 9000 }, 'main S2'],
  ])("even if late responses to the previous user's login come from %s", async (_, delays, special) => {
    const { app, writesAsNewUser } = slowSchool(delays, special)
    void app.session.autologin()
    await vi.advanceTimersByTimeAsync(1000)
    await app.login.clearSysCache()
    void app.login.login('S2', 'y', 'X').then(() => special === 'again' && app.session.autologin())
    await vi.advanceTimersByTimeAsync(8500)
    await writesAsNewUser()
  })
})

it('a late response to an earlier login of the same user causes no new request', async () => {
  vi.useFakeTimers()
  onTestFinished(() => void vi.useRealTimers())
  let isSlow = true
  const { app, asked } = start({
    setssldomiancookie: async (_, address) => {
      if (isSlow && address.startsWith('http://pay'))
        await new Promise((resolve) => setTimeout(resolve, 3000))
      return {}
    },
  })
  await app.session.autologin()
  isSlow = false
  await app.session.autologin()
  asked()
  await vi.advanceTimersByTimeAsync(3000)
  expect(asked()).toEqual([])
})

it('a late response from the previous school does not send the cookie of the next user to that school', async () => {
  vi.useFakeTimers()
  onTestFinished(() => void vi.useRealTimers())
  const told: string[] = []
  const { app } = start({
    qvsyslogin: ({ user_number }) => ({ state: 'SUCCESS', qvssocookieid: user_number }),
    setssldomiancookie: async (_, address) => {
      const { host, searchParams } = new URL(address)
      told.push(`${host} ${searchParams.get('QVSSOCOOKIEID')}`)
      if (host === 'pay') await new Promise((resolve) => setTimeout(resolve, 10_000))
      return {}
    },
  })
  void app.login.login('S1', 'x', 'X')
  await vi.advanceTimersByTimeAsync(3000)
  await app.login.clearSysCache()
  const other = 'http://other'
  app.api.useSchool({
    name: '',
    number: 'Y',
    sso: other,
    url: other,
    third: other,
    o2o: other,
    payurl: other,
  })
  void app.login.login('S2', 'x', 'Y')
  await vi.advanceTimersByTimeAsync(10_000)
  expect(told).toContain('other S2')
  expect(told).not.toContain('pay S2')
})

it('a slow wallet gets no extra registrations, however many users have signed in before', async () => {
  vi.useFakeTimers()
  onTestFinished(() => void vi.useRealTimers())
  const asked: Record<string, number> = {}
  const { app } = start({
    qvsyslogin: ({ user_number }) => ({ state: 'SUCCESS', qvssocookieid: user_number }),
    setssldomiancookie: async (_, address) => {
      if (!address.startsWith(app.api.payUrl)) return {}
      const user = new URL(address).searchParams.get('QVSSOCOOKIEID')!
      asked[user] = (asked[user] ?? 0) + 1
      await new Promise((resolve) => setTimeout(resolve, 40_000))
      return {}
    },
  })
  for (const user of ['S1', 'S2', 'S3']) {
    void app.login.login(user, 'y', 'KESTU')
    await vi.advanceTimersByTimeAsync(30_000)
  }
  await vi.advanceTimersByTimeAsync(600_000)
  expect(asked).toMatchObject({ S2: 5, S3: 5 })
})

it('a service that always refuses causes at most one login', async () => {
  const { app, asked } = start({ srv_a_select: () => refusal('无权限'), srv_a: rows() })
  await app.session.autologin()
  asked()
  vi.useFakeTimers({ toFake: ['Date'], now: Date.now() + 60_000 })
  onTestFinished(() => void vi.useRealTimers())
  for (let turn = 0; turn < 5; turn++) {
    await app.api.post(write)
    await app.api.select(read)
    vi.setSystemTime(Date.now() + 1000)
    await app.api.select(read)
  }
  expect(asked().filter((name) => name === 'qvsyslogin')).toHaveLength(1)
})

it.each<[string, Answer]>([
  ['refuses', refusal('系统繁忙')],
  ['is silent', undefined],
  ['hangs', hold],
])(
  'the user stays signed in if the sign-on server %s but the main server still knows them',
  async (_, qvsyslogin) => {
    vi.useFakeTimers()
    onTestFinished(() => void vi.useRealTimers())
    const { app, asked, seen } = start({ qvsyslogin, userService_select: rows({ uid: 7 }), srv_a: rows() })
    const written = app.api.post(write)
    await vi.advanceTimersByTimeAsync(2000)
    expect(await written).toEqual(rows())
    await app.api.post(write)
    expect([asked(), seen]).toEqual([['qvsyslogin', 'userService_select', 'srv_a', 'srv_a'], []])
  },
)

it('a user whose id is not stored yet also stays signed in if the sign-on server refuses', async () => {
  const { app, kept } = start({ qvsyslogin: refusal('系统繁忙'), userService_select: rows({ uid: 7 }) })
  delete kept.user_id
  expect(await app.session.autologin()).toBe(true)
})

it.each([
  ['refuses the old session', refusal('登录已失效')],
  ['answers with status 401', new Response('', { status: 401 })],
])(
  'after a password change elsewhere, the first request waits for a new login if the server %s',
  async (_, ended) => {
    const { app, asked, seen, kept } = start({
      qvsyslogin: ({ pwd }) => (pwd === 'new' ? welcome.qvsyslogin : refusal('密码错误')),
      userService_select: ended,
      srv_a_select: rows(),
      srv_a: rows(),
    })
    kept.login_school = 'KESTU'
    await app.session.autologin()
    expect(seen).toEqual([])

    const modal = vi.spyOn(app.stage, 'modal').mockImplementation(async () => {
      expect([asked().includes('srv_a'), kept.login_pwd]).toEqual([false, 'x'])
      return (await app.login.login('T1', 'new', 'KESTU')) as never
    })
    expect(await Promise.all([app.api.select(read), app.api.post(write)])).toEqual([rows(), rows()])
    expect([seen, modal.mock.calls]).toEqual([['密码错误'], [['LoginPage', { isAgain: true }]]])
    expect(kept.login_pwd).toBe('new')
  },
)

it.each([
  ['read', read],
  ['write', write],
])('after the user has closed the login screen, each new %s opens it once', async (_, query) => {
  const ended = refusal('登录已失效')
  const { app, opened } = start({
    qvsyslogin: ended,
    userService_select: ended,
    srv_a: ended,
    srv_a_select: ended,
  })
  for (let taps = 0; taps < 2; taps++) await app.api.post(query)
  expect(opened.map(([screen]) => screen)).toEqual(['LoginPage', 'LoginPage'])
})

it('does not ask the user to sign in while the school is closed for maintenance', async () => {
  const page = new Response('<h1>系统维护中</h1>')
  const { app, seen } = start({
    qvsyslogin: refusal('系统繁忙'),
    userService_select: page,
    srv_a_select: page,
  })
  expect([await app.api.select(read), seen]).toEqual([undefined, []])
})

it.each([
  ['a login', 'unknown', { qvsyslogin: hold, srv_a: rows() }],
  ['its response', 'confirmed', { srv_a: hold }],
] as const)(
  'a write that waits for %s at sign-out is not sent later, and its response is ignored',
  async (_, standing, answers) => {
    const { app, asked, held } = start(answers)
    app.session.standing = standing
    const written = app.api.post(write)
    await settled()
    asked()
    await app.login.clearSysCache()
    app.session.confirm() // the next user has signed in
    await held[0]!.release(rows())
    expect([await written, asked().includes('srv_a')]).toEqual([undefined, false])
  },
)

it('sends no request without a stored password, because the previous user may still have a session', async () => {
  const { app, asked } = start({ srv_a_select: rows() })
  await app.session.autologin()
  asked()
  await app.login.forgetPassword()
  expect([await app.api.select(read), asked()]).toEqual([undefined, []])
})

it('sends nothing after the session was closed, even if the next user has signed in in another tab', async () => {
  const { app, asked } = start({ srv_a: rows() })
  app.session.close()
  void app.api.post(write)
  await settled()
  expect(asked()).toEqual([])
})

it("a browser's other tabs stand still until a login has ended, even without a response", async () => {
  const { app, kept, held } = start({ qvsyslogin: hold })
  const login = app.login.login('T2', 'x', 'KESTU')
  await settled()
  expect(kept.user_change).toBeTruthy()
  await held[0]!.release() // without a response
  await login
  expect(kept).not.toHaveProperty('user_change')
})

it("a browser's other tabs go on if the same user signs in again, because a form may be open there", async () => {
  const { app, kept, held } = start({ qvsyslogin: hold })
  kept.login_school = 'KESTU'
  void app.login.login('T1', 'new', 'KESTU')
  await settled()
  expect([held.length, kept.user_change]).toEqual([1, undefined])
})

it('a late response to a login does not end a newer login in another tab', async () => {
  const { app, kept, held } = start({ qvsyslogin: hold })
  const login = app.login.login('T2', 'x', 'KESTU')
  await settled()
  kept.user_change = 'by another tab'
  await held[0]!.release()
  await login
  expect(kept.user_change).toBe('by another tab')
})

it.each([
  ['shows the login screen until the school answers', hold, 'LoginPage'],
  ['goes on as the last user if the school refuses the new one', refusal('用户名或密码错误'), 'TabsPage'],
] as const)('while another user signs in, a new tab %s', async (_, qvsyslogin, screen) => {
  const { app, kept } = start({ qvsyslogin })
  kept.login_school = 'KESTU'
  void app.login.login('S2', 'y', 'KESTU')
  await settled()
  expect(await app.login.firstScreen()).toBe(screen)
})

it('a login fails if the main server does not confirm it, and no tab goes on as the last user', async () => {
  const { app, kept } = start({ setssldomiancookie: undefined })
  expect(await app.login.login('S2', 'y', 'KESTU')).toBeUndefined()
  expect(kept).toEqual({ login_name: 'T1', user_number: 'T1', user_id: '7' }) // without the password
})

it('ignores the account row of another user', async () => {
  const { app, kept } = start({ userService_select: rows({ uid: 2, user_number: 'S2' }) })
  await app.users.load()
  expect([app.users.user, kept.login_name, kept.user_id]).toEqual([undefined, 'T1', '7'])
})

it('accepts the new id of an account when its user signs in by hand', async () => {
  const { app, kept } = start({ userService_select: rows({ uid: 8, user_number: 'T1' }) })
  kept.login_school = 'KESTU'
  await app.login.login('T1', 'x', 'KESTU')
  await expect.poll(() => [app.users.user?.uid, kept.user_id]).toEqual([8, '8'])
})

it('signs in before the next write if a background read after a long pause got no response', async () => {
  vi.useFakeTimers({ toFake: ['Date'] })
  onTestFinished(() => void vi.useRealTimers())
  const { app, asked } = start({ srv_a: rows(), srv_a_select: undefined })
  await app.session.autologin()
  vi.setSystemTime(Date.now() + 8 * 60 * 60_000)
  asked()
  await app.api.peek(read) // the phone is not online yet
  await app.api.post(write)
  expect(asked()).toEqual(['srv_a_select', ...signedIn, 'srv_a'])
})

it('a background read never asks the user to sign in', async () => {
  const ended = refusal('登录已失效')
  const { app, asked, seen } = start({
    qvsyslogin: refusal('系统繁忙'),
    userService_select: ended,
    srv_a_select: ended,
  })
  expect(await app.api.peek(read)).toEqual(ended)
  expect([asked(), seen]).toEqual([['srv_a_select'], []])
})
