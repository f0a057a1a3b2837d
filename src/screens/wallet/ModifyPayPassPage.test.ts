import { expect, it, vi } from 'vitest'
import type { Row } from '../../backend/records'
import { fakeTill, soundAccount } from '../../testing/fakeTill'
import { settled } from '../../testing/settled'
import { NavParams } from '../../ui/screen/Screen'
import { ModifyPayPassPage } from './ModifyPayPassPage'

const service = 'srv_pay_qrcode_account_mgmt_paypassword_select'

async function open(pay_password: string, outcome: Row | undefined, params = {}) {
  const till = fakeTill({
    school: {
      srv_pay_qrcode_account_mgmt_select: { ...soundAccount, pay_password },
      [service]: outcome && { state: 'SUCCESS', data: [outcome] },
      altpaypas: outcome && { state: 'SUCCESS' },
    },
  })
  const screen = new ModifyPayPassPage(till.app, new NavParams(params))
  screen.close = vi.fn(async () => {})
  screen.begin()
  await settled()
  const type = (digits: string) => [...digits].forEach((digit) => screen.inputPassword(Number(digit)))
  const asked = () =>
    till.sent
      .filter(({ body }) => body.serviceName === service)
      .map(({ body }) => body.condition!.map(({ value }: Row) => value))
  return { ...till, screen, type, asked }
}

it.each([
  ['null', ['112233', '112233'], ['T1', '', '112233']],
  ['******', ['999999', '112233', '112233'], ['T1', '999999', '112233']],
])('asks for an old password only if there is one: "%s", typed %j', async (password, entries, values) => {
  const { screen, type, asked } = await open(password, { result: '1' })
  entries.forEach(type)
  await expect.poll(() => screen.close).toHaveBeenCalledOnce()
  expect(asked()).toEqual([values])
})

it('ignores the keypad while a request is under way, and starts over after a refusal', async () => {
  const { screen, type, toasts, asked } = await open('******', { result: 0, message: '旧密码错误' })
  type('999999112233112233445566')
  expect(screen.pwdStr).toBe('112233')
  await expect.poll(() => toasts).toEqual(['旧密码错误'])
  expect([screen.step, screen.pwdStr, asked().length]).toEqual(['old', '', 1])
  type('12')
  screen.deletePassword()
  expect(screen.pwdStr).toBe('1')
})

it('sends nothing if the two new passwords differ', async () => {
  const { screen, type, sent, toasts } = await open('', {}, { arg: 'forget' })
  type('112233112234')
  await expect.poll(() => screen.close).toHaveBeenCalled()
  expect([sent, toasts]).toEqual([[], ['两次密码不一致']])
})

it.each([{}, { arg: 'forget' }])(
  'with the parameters %j, says that the new password may be in effect if there was no response',
  async (params) => {
    const { type, toasts } = await open('', undefined, params)
    type('112233112233')
    await expect.poll(() => toasts).toEqual(['没有收到答复，新密码可能已经生效'])
  },
)
