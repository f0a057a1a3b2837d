import { expect, it } from 'vitest'
import type { LaunchExtras } from '../device/device'
import { fakeApp, refusal, type Setup } from '../testing/fakeApp'
import { schoolOf } from './deployment'
import { loginServiceInit } from './launch'

const stored = { login_name: '13800000001', user_number: 'T1', login_pwd: 'old', login_school: 'KESTU' }
const other = { user_number: 'S2', pwd: 'new', school: 'TAVRO' }
const question = '您的启动账号与当前登陆账号不一致,要帐号切换吗?'
const startedWith = (extras?: LaunchExtras): Setup => ({ device: { launch: { extras: async () => extras } } })

it.each<[string, Setup, string[], string[]]>([
  ['signs in the stored user if other apps cannot start this one', {}, [], ['13800000001 old']],
  ['signs nobody in if no user is stored', { user: null, stored: {} }, [], []],
  ['signs nobody in if the other app sends no account', startedWith(), [], []],
  [
    'signs in the stored user if the account from the other app has no password',
    startedWith({ ...other, pwd: '' }),
    [],
    ['13800000001 old'],
  ],
  [
    'asks nothing if the other app sends the stored user',
    startedWith({ ...other, user_number: 'T1' }),
    [],
    ['T1 new'],
  ],
  ['asks nothing if no user is stored', { ...startedWith(other), user: null, stored: {} }, [], ['S2 new']],
  ['asks before it signs in another user', startedWith(other), [question], ['S2 new']],
  [
    'signs nobody in if the user declines',
    { ...startedWith(other), replies: { alert: [0] } },
    [question],
    [],
  ],
])('%s', async (_, setup, questions, logins) => {
  const { app, seen, asked } = fakeApp({ stored, answer: () => refusal(), ...setup })
  await loginServiceInit(app)
  expect(seen).toEqual(questions)
  expect(asked.map(({ user_number, pwd }) => `${user_number} ${pwd}`)).toEqual(logins)
})

it.each([
  ['SUCCESS', 'TAVRO', 'new'],
  ['FAILURE', 'KESTU', 'old'],
])(
  'keeps the stored school and password consistent after a %s from another school',
  async (state, school, pwd) => {
    const { app, kept, sent } = fakeApp({ stored, answer: () => ({ state }), ...startedWith(other) })
    expect(await loginServiceInit(app)).toEqual({ state })
    expect(sent[0]!.address).toBe(`${schoolOf('TAVRO')!.sso}/qvsyslogin`)
    expect([kept.login_school, kept.login_pwd, app.api.ssoUrl]).toEqual([school, pwd, schoolOf(school)!.sso])
  },
)
