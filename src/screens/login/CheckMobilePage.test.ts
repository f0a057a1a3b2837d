import { expect, it } from 'vitest'
import { fakeApp, refusal, rows } from '../../testing/fakeApp'
import { CheckMobilePage } from './CheckMobilePage'

it.each([
  [rows({ mobile: '138' }), '138', []],
  [undefined, '', []],
  [rows(), '', ['没有查询到用户信息，请确认用户名是否正确!', 'closed']],
  [refusal('已停用'), '', ['已停用', 'closed']],
])(
  'after the response %j to the lookup, the phone number is "%s" and the user sees %j',
  async (answer, mobile, shown) => {
    const { open, seen } = fakeApp({ user: null, answer: () => answer })
    const screen = await open(CheckMobilePage, { username: 'T1' })
    expect([screen.code.mobile, seen]).toEqual([mobile, shown])
  },
)

it('a password reset without a response is reported as possibly successful, not as failed', async () => {
  const { open, toasts } = fakeApp({
    user: null,
    answer: { user_forget_password_select: rows({ mobile: '138' }), srv_sys_alter_password: undefined },
  })
  const screen = await open(CheckMobilePage, { username: 'T1' })
  Object.assign(screen, { newpwd: 'new', ensurepwd: 'new' })
  screen.code.vercode = '1234'
  await screen.subind()
  expect(toasts).toEqual(['没有收到答复，新密码可能已经生效'])
})

it('a blank that a keyboard has added to the user name is removed, as the login does', async () => {
  const { open, asked } = fakeApp({ user: null, answer: () => rows({ mobile: '138' }) })
  await open(CheckMobilePage, { username: 'T1 ' })
  expect(asked[0]!.condition).toMatchObject([{ colName: 'user_number', value: 'T1' }])
})
