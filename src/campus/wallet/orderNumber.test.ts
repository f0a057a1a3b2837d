import { expect, it, onTestFinished, vi } from 'vitest'
import { fakeApp, rows } from '../../testing/fakeApp'
import { numbered, orderNumber } from './orderNumber'

const staff = { user_number: 'T1001', user_disp: '王老师' }
const evening = new Date(2024, 8, 3, 18, 10, 7)
const student = (row: object) => ({ user_number: 'S1', student: { person_name: '张三', ...row } })

it.each([
  [staff, 'ios', 'WWT20240903181007I', '充值(王老师,T1001)'],
  [
    student({ student_no: 201801011001, ksh: 7 }),
    'android',
    'WWX201801011001T81007A',
    '充值(姓名:张三-学号:201801011001)',
  ],
  [student({ student_no: '', ksh: '259901' }), 'web', 'WWK259901T81007I', '充值(姓名:张三-考生号:259901)'],
  [{ ...staff, user_disp: undefined }, 'ios', 'WWT20240903181007I', '充值(,T1001)'],
  [student({ person_name: null, ksh: 7 }), 'ios', 'WWK7T81007I', '充值(姓名:-考生号:7)'],
  [student({}), 'ios', 'WWT20240903181007I', '充值'],
  [{ user_number: 'S1', student: {} }, 'ios', 'WWT20240903181007I', '充值(账号:S1)'],
] as const)('for the payer %o on %s, the order number is %s', (payer, platform, order_no, body) => {
  expect(numbered('WW', '充值', payer, platform, evening)).toEqual({ order_no, body })
})

it('gives no number twice, not even ten hours later after a restart', async () => {
  vi.useFakeTimers({ toFake: ['Date'], now: new Date(2024, 8, 3, 8, 10, 7) })
  onTestFinished(() => void vi.useRealTimers())
  const student = { uid: '7', user_number: 'S1', user_type: '2' }
  const answer = { srv_stu_student_info_basic_one_select: rows({ student_no: 'S1' }) }
  const first = fakeApp({ user: student, answer })
  const order = async ({ app }: typeof first) => (await orderNumber(app, 'WW', 'chongzhi')).order_no
  expect(await Promise.all([order(first), order(first)])).toEqual(['WWXS1T81007A', 'WWXS1T81008A'])

  vi.setSystemTime(new Date(2024, 8, 3, 18, 10, 7))
  const restarted = fakeApp({ user: student, answer, stored: first.kept })
  expect(await order(restarted)).toBe('WWXS1T81009A')
})
