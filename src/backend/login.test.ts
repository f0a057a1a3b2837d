import { afterEach, expect, it, vi } from 'vitest'
import type { Device } from '../device/device'
import { fakeDevice, fakeStore } from '../testing/fakeDevice'
import { fakeStage } from '../testing/fakeStage'
import { createServices } from './services'

/** The app on a phone whose school sends the same answer to every request. */
function phone(platform: Device['platform'], answer: object, kept: Record<string, string> = {}) {
  const storage = fakeStore({ login_school: 'KESTU', ...kept })
  const secrets = fakeStore({ ...(kept.login_name && { login_pwd: 'x' }) })
  const shell = { deviceId: async () => 'D1', versionCode: async () => '10405' }
  const app = createServices(fakeDevice({}, { platform, storage, secrets, shell }), fakeStage().stage)
  const asked: [url: string, body: object][] = []
  vi.stubGlobal('fetch', async (url: string, { body }: RequestInit) => {
    asked.push([url.replace('http://127.0.0.1:', ''), JSON.parse(String(body))])
    return new Response(JSON.stringify(answer))
  })
  return { app, asked, storage, secrets }
}

const welcome = { state: 'SUCCESS', qvssocookieid: 'C 1', otherInfo: { dev_token: 'T2' } }

afterEach(() => vi.unstubAllGlobals())

it.each([
  ['web', { user_number: 'S2001', pwd: 'x', dev_token: null }],
  ['android', { channel_id: 'P1', dev_addr: 'D1', imsi: '', device_type: '3', version: '10405' }],
  ['ios', { device_type: '4' }],
] as const)('sends the data that the server expects at a login from %s', async (platform, body) => {
  const { app, asked } = phone(platform, welcome, { userPushChannelid: 'P1' })
  await app.login.restoreSchool()
  await app.login.login('S2001', 'x', 'KESTU')
  expect(asked[0]![0]).toBe('8711/qvsyslogin')
  if (platform === 'web') expect(asked[0]![1]).toEqual(body)
  else expect(asked[0]![1]).toMatchObject({ user_number: 'S2001', pwd: 'x', ...body })
})

it('registers the session with every server except the sign-on server', async () => {
  const { app, asked } = phone('web', welcome, { login_name: 'S2001' })
  await app.login.restoreSchool()
  expect(await app.session.autologin()).toBe(true)
  const spread = asked.map(([url]) => url).filter((url) => url.includes('setssldomiancookie'))
  expect(spread).toEqual(
    ['8712', '8712', '8713', '8712'].map((port) => `${port}/setssldomiancookie?QVSSOCOOKIEID=C%201`),
  )

  asked.length = 0
  Object.assign(app.api, {
    url: 'http://localhost:1',
    thirdUrl: 'http://localhost:1',
    o2oUrl: 'http://localhost:1',
  })
  await app.session.regSsoCookie('C')
  expect(asked.map(([url]) => url)).toEqual(['8713/setssldomiancookie?QVSSOCOOKIEID=C'])
})

it.each([
  [{ state: 'FAILURE' }, undefined],
  [{ state: 'SUCCESS', resultCode: 'FORCED_UPGRADE' }, undefined],
  [welcome, 'x'],
])('stores the password only after a successful login: %j', async (answer, kept) => {
  const { app, secrets, storage } = phone('web', answer)
  await app.login.login('S2001', 'x', 'KESTU')
  expect(secrets.kept.login_pwd).toBe(kept)
  expect(JSON.stringify(storage.kept)).not.toContain('"x"')
})

it('on a phone whose keystore fails, the user can sign in, and stays signed in until the app is closed', async () => {
  const { app, secrets } = phone('android', welcome)
  secrets.set = secrets.remove = () => Promise.reject(new Error('Keystore key generation failed'))
  expect(await app.login.login('S2001', 'x', 'KESTU')).toMatchObject(welcome)
  app.session.distrust()
  expect(await app.session.autologin()).toBe(true)
  await app.login.clearSysCache()
  expect(await app.session.autologin()).toBe(false)
})

it('deletes the data of the previous user when another one signs in', async () => {
  const { app, secrets, storage } = phone('web', welcome, { login_name: 'S2001', index_menu_list: '[]' })
  await app.stored.set('pay_signkey', 'K')
  await app.login.login('S2001', 'x', 'KESTU')
  expect(secrets.kept).toEqual({ login_pwd: 'x', pay_signkey: 'K' })

  await app.login.login('T1001', 'y', 'KESTU')
  expect(secrets.kept).toEqual({ login_pwd: 'y' })
  expect(storage.kept).toEqual({
    login_name: 'T1001',
    login_school: 'KESTU',
    school_name: '佩莫大学',
    login_dev_token: 'T2',
  })
})

it('does not complete a login if the user data is cleared before the response arrives', async () => {
  const { app, secrets } = phone('web', welcome)
  const login = app.login.login('S2001', 'x', 'KESTU')
  await app.login.clearSysCache()
  expect(await login).toBeUndefined()
  expect(secrets.kept).toEqual({})
})

it('sends nothing more if the user data is cleared before the session is registered', async () => {
  const { app, asked, secrets } = phone('web', welcome)
  let confirm = (_: boolean) => {}
  vi.spyOn(app.session, 'regSsoCookie').mockReturnValue(new Promise((resolve) => (confirm = resolve)))
  const login = app.login.login('S2001', 'x', 'KESTU')
  await new Promise((resolve) => setTimeout(resolve))
  await app.login.clearSysCache()
  confirm(true)
  expect([await login, secrets.kept]).toEqual([undefined, {}])
  expect(asked.map(([url]) => url)).toEqual(['/qvsyslogin'])
})

it('deletes all data of the user at sign-out, but keeps the phone registered for notifications', async () => {
  const { app, storage, secrets } = phone('web', welcome, { userPushChannelid: 'P1', index_menu_list: '[]' })
  app.users.user = { user_number: 'S2001' }
  app.users.userStuInfo = { student_no: 'S2001' }
  app.dictionary.lists.set({ sex: [] })
  app.permissions.servicePermissions.set({ srv_a_add: true })
  await app.stored.set('pay_signkey', 'K')
  await app.login.clearSysCache()
  expect([storage.kept, secrets.kept]).toEqual([{ userPushChannelid: 'P1' }, {}])
  const { dictionary, permissions, users } = app
  const left = [users.user, users.userStuInfo, permissions.may('srv_a_add'), dictionary.getDictOptions('sex')]
  expect(left).toEqual(Array(4).fill(undefined))
})

it.each([
  ['KESTU', 'TabsPage'],
  ['KESTU-2', 'LoginPage'], // an upgrade has given the school another number
])('a user who last signed in at school %s starts on %s', async (login_school, screen) => {
  const { app } = phone('web', {}, { login_school, login_name: 'S2001' })
  expect(await app.login.firstScreen()).toBe(screen)
})

it.each([
  ['KESTU', 'pelmo'],
  ['TAVRO', 'tavro'],
  ['DRESK', 'dresk'],
  ['OTHER', undefined],
])('school %s has the edition %s', async (login_school, edition) => {
  expect(await phone('web', {}, { login_school }).app.login.getSchool()).toBe(edition)
})
