import { expect, it } from 'vitest'
import { fakeApp, rows } from '../../testing/fakeApp'
import type { ScreenClass } from '../../ui/screen/Screen'
import { BindSignkeyPage } from './BindSignkeyPage'
import { OneCardPage } from './OneCardPage'
import { PaymentQrcodePage } from './PaymentQrcodePage'

it.each<ScreenClass>([BindSignkeyPage, OneCardPage, PaymentQrcodePage])(
  '%o tells the user if their account data is empty',
  async (Page) => {
    const { open, toasts } = fakeApp({ answer: { userService_select: rows({}) } })
    await open(Page)
    expect(toasts).toContain('没有您的用户信息!')
  },
)
