import { expect, it } from 'vitest'
import { fakeApp } from '../../testing/fakeApp'
import { ModifyPage } from './ModifyPage'

it('a password change without a response is reported as possibly successful, not as failed', async () => {
  const { open, toasts } = fakeApp({ answer: () => undefined, replies: { alert: [1] } })
  const screen = await open(ModifyPage)
  Object.assign(screen, { oldpwd: 'old', newpwd: 'new', ensurepwd: 'new' })
  await screen.changepwd()
  expect(toasts).toEqual(['没有收到答复，新密码可能已经生效'])
})

it('both passwords are sent as the login sends them: without blanks around them', async () => {
  const { open, sent } = fakeApp({ replies: { alert: [1] } })
  const screen = await open(ModifyPage)
  Object.assign(screen, { oldpwd: 'old ', newpwd: 'new ', ensurepwd: 'new ' })
  await screen.changepwd()
  expect(sent[0]!.body).toEqual({ pwd: 'old', newpwd: 'new' })
})
