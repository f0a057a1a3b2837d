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
  ['no bridge', {}, [], ['13800000001 old']],
  ['no bridge and no account', { user: null, stored: {} }, [], []],
  ['no extras', startedWith(), [], []],
  ['extras without a password', startedWith({ ...other, pwd: '' }), [], ['13800000001 old']],
  ['the same user by his number', startedWith({ ...other, user_number: 'T1' }), [], ['T1 new']],
  ['a first user', { ...startedWith(other), user: null, stored: {} }, [], ['S2 new']],
  ['another user, accepted', startedWith(other), [question], ['S2 new']],
  ['another user, declined', { ...startedWith(other), replies: { alert: [0] } }, [question], []],
])('a start with %s', async (_, setup, questions, logins) => {
  const { app, seen, asked } = fakeApp({ stored, answer: () => refusal(), ...setup })
  await loginServiceInit(app)
  expect(seen).toEqual(questions)
  expect(asked.map(({ user_number, pwd }) => `${user_number} ${pwd}`)).toEqual(logins)
})

it.each([
  ['SUCCESS', 'TAVRO', 'new'],
  ['FAILURE', 'KESTU', 'old'],
])('after %s at another school, school and password still belong together', async (state, school, pwd) => {
  const { app, kept, sent } = fakeApp({ stored, answer: () => ({ state }), ...startedWith(other) })
  expect(await loginServiceInit(app)).toEqual({ state })
  expect(sent[0]!.address).toBe(`${schoolOf('TAVRO')!.sso}/qvsyslogin`)
  expect([kept.login_school, kept.login_pwd, app.api.ssoUrl]).toEqual([school, pwd, schoolOf(school)!.sso])
})
