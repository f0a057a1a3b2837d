// The fake app as the wallet's tests need it: a phone that is bound to a payment account.
import type { Device } from '../device/device'
import { fakeApp, type Setup } from './fakeApp'
import type { Replies } from './fakeStage'
import type { AnswerTable } from './fakeNetwork'

interface Play {
  /** A service that isn't named here gives no answer. */
  school?: AnswerTable
  stored?: Setup['stored']
  /** The results of the popovers, in order. */
  decisions?: Replies['popover']
  /** What the user types into the password prompts, in order. */
  secrets?: string[]
  /** The buttons that the user taps on alerts, in order; 0 declines. By default, the user always taps the last one. */
  alert?: number[]
  wechat?: Partial<Device['wechat']>
}

export function fakeTill({ school = {}, stored, decisions, secrets, alert, wechat }: Play) {
  return fakeApp({
    user: null,
    answer: school,
    stored: { user_number: 'T1', pay_signkey: 'SECRET1', ...stored },
    replies: { popover: decisions, askSecret: secrets, alert },
    device: { wechat },
  })
}

export const soundAccount = {
  manager_uid: 'T1',
  uid: 'T1',
  signature: 'sigA',
  account_state: '正常',
  balance: '88.80',
  pay_password: '******',
}

export const tradeKeys = (...numbers: string[]) => ({
  state: 'SUCCESS',
  data: numbers.map((key_no) => ({ key_no })),
})
