import { expect, it, vi } from 'vitest'
import { fakeTill, soundAccount, tradeKeys } from '../../testing/fakeTill'
import { CodeShow } from './CodeShow'

it('renews the code every minute, but not while the screen is hidden, which would waste keys', async () => {
  vi.useFakeTimers()
  const { app, kept } = fakeTill({
    school: {
      srv_pay_qrcode_account_mgmt_select: soundAccount,
      srv_pay_qrcode_trade_key: tradeKeys('11', '12', '13', '14'),
    },
  })
  const screen = new CodeShow(app)
  screen.begin()
  await vi.advanceTimersByTimeAsync(50_000)
  expect(screen.code.value?.text).toBe('tno=02&signature=11&dev=0123456789abcdef')
  await vi.advanceTimersByTimeAsync(12_000)
  expect(screen.code.value?.key).toBe('12')

  screen.ionViewDidLeave()
  await vi.advanceTimersByTimeAsync(300_000)
  expect(screen.code.value?.key).toBe('12')
  screen.ionViewWillEnter()
  await vi.advanceTimersByTimeAsync(2_000)
  expect(screen.code.value?.key).toBe('13')

  const reloadBalance = vi.fn()
  app.events.subscribe('to_update_balance', reloadBalance)
  screen.end()
  expect(reloadBalance).toHaveBeenCalledOnce() // a merchant may have scanned the code
  await vi.advanceTimersByTimeAsync(300_000)
  expect(kept.pay_endkey).toBe('11,12,13,')
})
