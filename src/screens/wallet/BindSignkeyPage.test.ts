import { expect, it } from 'vitest'
import type { Row } from '../../backend/records'
import { fakeApp, hold, rows } from '../../testing/fakeApp'
import { fakeTill } from '../../testing/fakeTill'
import { BindSignkeyPage } from './BindSignkeyPage'

it('reads the phone number again after a failure, but never replaces the one in the form', async () => {
  const answers = [undefined, rows({ mobile: '138' }), rows({ mobile: '139' })]
  const { open } = fakeApp({ answer: () => answers.shift() })
  const { account, code } = await open(BindSignkeyPage)
  expect([code.mobile, account.hasFailed]).toEqual(['', true])
  for (let tap = 0; tap < 2; tap++) await account.retry()
  expect([code.mobile, account.hasFailed]).toEqual(['138', false])
})

it('sends the SMS code to the number on record, also if that is still loading', async () => {
  const { open, held, written } = fakeApp({
    answer: { userService_select: hold, srv_sys_send_message: rows() },
  })
  const { code } = await open(BindSignkeyPage)
  const sending = code.sendCode()
  await held[0]!.release(rows({ mobile: '138' }))
  await sending
  expect(written('srv_sys_send_message')).toEqual([{ phone_no: '138' }])
})

it('reads the number on record again for the SMS code if the first read has failed', async () => {
  const answers = [undefined, rows({ mobile: '138' })]
  const { open, written } = fakeApp({
    answer: { userService_select: () => answers.shift(), srv_sys_send_message: rows() },
  })
  await (await open(BindSignkeyPage)).code.sendCode()
  expect(written('srv_sys_send_message')).toEqual([{ phone_no: '138' }])
})

it.each<[Row, string, string]>([
  [{ state: 'SUCCESS', data: { secrete_key: 'NEW' } }, 'NEW', '绑定成功'],
  [{ state: 'SUCCESS', data: {} }, 'SECRET1', '绑定失败,请稍候再试!'],
  [{ state: 'FAILURE', resultMessage: '验证码错误' }, 'SECRET1', '验证码错误'],
])('after a binding answered with %j, payments are signed with %s', async (answer, key, text) => {
  const { app, kept, toasts } = fakeTill({ school: { srv_sys_bind_terminal: answer } })
  const screen = new BindSignkeyPage(app)
  Object.assign(screen.code, { mobile: '13800000001', vercode: '123456' })
  await screen.subind()
  expect([kept.pay_signkey, toasts]).toEqual([key, [text]])
})

it('says so if the request for an SMS code gets no response', async () => {
  const { app, toasts } = fakeTill({})
  await new BindSignkeyPage(app).code.sendCode()
  expect(toasts).toEqual(['请求服务器异常,请稍候在试!'])
})
