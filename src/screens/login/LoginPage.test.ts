import { expect, it, onTestFinished } from 'vitest'
import { serInfo_Config } from '../../backend/deployment'
import { fakeApp, settled } from '../../testing/fakeApp'
import { LoginPage } from './LoginPage'

it.each([
  ['别的大学', '请先确认学校再进行登陆!', []],
  ['学院', '请先确认学校再进行登陆!', []], // matches two schools
  ['塔沃 ', '操作失败', ['http://127.0.0.1:8721/qvsyslogin']],
])(
  'after a logout, the password is sent only if "%s" matches exactly one school',
  async (typed, toast, addresses) => {
    const { open, toasts, sent } = fakeApp({ user: null, answer: () => ({ state: 'FAILURE' }) })
    const screen = await open(LoginPage)
    screen.setschname(typed)
    Object.assign(screen, { name: 'S1', pwd: 'x' })
    await screen.login()
    expect([toasts, sent.map(({ address }) => address)]).toEqual([[toast], addresses])
  },
)

it("a school can be chosen even if its name is the beginning of another school's name", async () => {
  const [university] = serInfo_Config
  serInfo_Config.push({ ...university!, name: `${university!.name}南山学院`, number: 'COLLEGE' })
  onTestFinished(() => void serInfo_Config.pop())
  const { open, sent } = fakeApp({ user: null, answer: () => ({ state: 'FAILURE' }) })
  const screen = await open(LoginPage)
  screen.setschname(university!.name)
  Object.assign(screen, { name: 'S1', pwd: 'x' })
  await screen.login()
  expect(sent.map(({ address }) => address)).toEqual([`${university!.sso}/qvsyslogin`])
})

it('a user with the same number at another school does not get the data of the last user', async () => {
  const answers = [{ state: 'FAILURE' }, { state: 'SUCCESS' }]
  const { app, open, kept } = fakeApp({
    stored: { login_school: 'one that an upgrade has renamed', login_name: 'S1', pay_signkey: 'K' },
    answer: { qvsyslogin: () => answers.shift(), setssldomiancookie: {} },
  })
  const screen = await open(LoginPage)
  screen.setschname('塔沃')
  await settled()
  expect(kept.school_name).toBe(screen.sname) // stored before any login
  Object.assign(screen, { name: 'S1', pwd: 'x' })
  const keys: unknown[] = []
  for (let tries = 0; tries < 2; tries++) {
    await screen.login()
    keys.push(await app.stored.get('pay_signkey'))
  }
  expect(keys).toEqual(['K', undefined])
})

it.each([
  ['T1', 'closed'], // back to the screen below
  ['S2', ['TabsPage', {}]],
])('when T1 has to sign in again, a login as %s results in %j', async (name, then) => {
  const stored = { login_school: 'KESTU', login_pwd: 'x' }
  const { open, seen } = fakeApp({ stored, answer: () => ({ state: 'SUCCESS' }) })
  const screen = await open(LoginPage, { isAgain: true })
  expect([screen.name, screen.pwd]).toEqual(['T1', 'x'])
  screen.name = name
  await screen.login()
  expect(seen).toEqual([then])
})

it('after the app was deleted and installed again, it does not fill in the old password', async () => {
  const { open } = fakeApp({ user: null, stored: { login_pwd: 'x' } })
  expect(await open(LoginPage)).toMatchObject({ name: '', pwd: '' })
})
