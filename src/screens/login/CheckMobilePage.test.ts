import { expect, it } from 'vitest'
import { fakeApp, refusal, rows } from '../../testing/fakeApp'
import { CheckMobilePage } from './CheckMobilePage'

it.each([
  [rows({ mobile: '138' }), '138', []],
  [undefined, '', []],
  [rows(), '', ['没有查询到用户信息，请确认用户名是否正确!', 'closed']],
  [refusal('已停用'), '', ['已停用', 'closed']],
])('the lookup of the phone number answers %j', async (answer, mobile, shown) => {
  const { open, seen } = fakeApp({ user: null, answer: () => answer })
  const screen = await open(CheckMobilePage, { username: 'T1' })
  expect([screen.code.mobile, seen]).toEqual([mobile, shown])
})
