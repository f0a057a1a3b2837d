import { beforeEach, expect, it, vi } from 'vitest'
import type { Row } from '../../backend/records'
import { fakeTill, soundAccount, tradeKeys } from '../../testing/fakeTill'
import '../../campus/wallet/payment' // preloaded, because the fake timers would stop its import
import { walletOf } from '../../campus/wallet/service'
import { newCapacPay } from './newCapacPay'

const card = { state: 'SUCCESS', student_name: '张三', card_balance: 36.5, unsettle_amount: 0 }
const seconds = (number: number) => vi.advanceTimersByTimeAsync(number * 1000)
beforeEach(() => void vi.useFakeTimers())

/** Opens the screen with a fake wallet. A payment ends when the test calls `end`. */
async function open(cardAnswer: Row = card) {
  const { app, toasts } = fakeTill({
    school: {
      srv_pay_qrcode_account_mgmt_select: soundAccount,
      userService_select: { data: [{ user_number: 'T1', card_sid: '6001', real_name: '张三' }] },
      srv_newcapec_balance_select: cardAnswer,
    },
  })
  const endings: ((result?: Row) => void)[] = []
  vi.spyOn(walletOf(app), 'order_Payment').mockImplementation(
    () => new Promise((resolve) => endings.push(resolve)),
  )
  const screen = new newCapacPay(app)
  screen.close = vi.fn(async () => {})
  screen.begin()
  await seconds(0)
  screen.handbtn(20)
  const pay = async () => {
    void screen.subNewCapPay()
    await seconds(0)
    app.events.publish('to_newcap_pay_loading')
  }
  return { app, screen, toasts, pay, end: (result?: Row) => endings.shift()!(result) }
}

it.each([0, 'SUCCESS'])(
  'shows a success for the result code %j, even if it arrives after the countdown',
  async (resultCode) => {
    const { screen, pay, end } = await open()
    await pay()
    await seconds(5)
    expect(screen.recharSecond).toBe(1)
    await seconds(20)
    expect(screen.panel).toBe('recharging')
    end({ resultCode })
    await seconds(1)
    expect(screen.panel).toBe('success')
    await seconds(5)
    expect(screen.close).toHaveBeenCalledOnce()
  },
)

it('does not show the result of an earlier top-up for a later one', async () => {
  const { screen, pay, end } = await open()
  await pay()
  end({ resultCode: 'SUCCESS' })
  await seconds(8)
  screen.backTorechar()
  await pay()
  end({ app_id: 'newcapec_account', order_amount: 20 })
  await seconds(6.5)
  expect(screen.panel).toBe('recharging')
  await seconds(1)
  expect(screen.panel).toBe('failure')

  screen.backTorechar()
  await pay()
  end({ isUnanswered: true })
  await seconds(8)
  expect(screen.panel).toBe('unanswered') // if it showed as a failure, the user would pay again
})

it('does not close a screen later if the user left while the card was being read again', async () => {
  const { app, screen, pay, end } = await open()
  await pay()
  end({ resultCode: 0 })
  vi.spyOn(app.api, 'post_url').mockImplementation(async () => {
    screen.end()
    return card
  })
  await seconds(20)
  expect(screen.panel).toBe('success')
  expect(screen.close).not.toHaveBeenCalled()
})

it('tops up the amount chosen at the tap, even if the choice changes while the balance is read', async () => {
  const { app, screen } = await open()
  void screen.subNewCapPay()
  screen.handbtn(20)
  await seconds(0)
  expect(walletOf(app).order_Payment).toHaveBeenCalledWith({ app_id: 'newcapec_account', order_amount: 20 })
  expect(screen.monery).toBe(20)
})

it.each([
  [100, '您的余额不足,请先给钱包充值!'],
  [20, '请选择充值金额!'], // a second tap clears the choice
])('after a tap on %i yuan, the message is "%s"', async (amount, text) => {
  const { screen, toasts } = await open()
  screen.handbtn(amount)
  await screen.subNewCapPay()
  expect(toasts).toEqual([text])
})

it('allows a top-up even if the card balance could not be read', async () => {
  const { screen, toasts, pay } = await open({})
  await pay()
  expect([toasts, screen.panel]).toEqual([['查询异常,请联系管理员！'], 'recharging'])
})

it('does not show the old card balance after a top-up that got no response', async () => {
  const { app, screen, pay, end } = await open()
  expect(screen.card.value).toMatchObject({ card_balance: 36.5 })
  await pay()
  vi.spyOn(app.api, 'post_url').mockResolvedValue(undefined)
  end({ isUnanswered: true })
  await seconds(8)
  expect([screen.panel, screen.card.value, screen.card.status]).toEqual(['unanswered', undefined, 'catch'])
})

it('still shows the form after the user had to bind the phone, because nothing was sent', async () => {
  const { app, opened } = fakeTill({
    school: {
      srv_pay_qrcode_account_mgmt_select: soundAccount,
      srv_pay_qrcode_trade_key: tradeKeys('K1'),
    },
    stored: { pay_signkey: '' },
    decisions: [{ pass: '123456' }],
  })
  const screen = new newCapacPay(app)
  screen.begin()
  screen.handbtn(20)
  void screen.subNewCapPay()
  await seconds(1)
  expect([opened.at(-1)?.[0], screen.panel]).toEqual(['BindSignkeyPage', 'form'])
})
