import { expect, it } from 'vitest'
import { reading } from '../../backend/records'
import { fakeApp, hold, rows, settled } from '../../testing/fakeApp'
import { Screen } from './Screen'

class Notice extends Screen {
  override ionViewWillEnter() {
    void this.showOnceRead(async () => !!(await this.api.select(reading('srv_mynotice_send'))))
  }
}

it('shows a panel until its first answer, and keeps the content when a later read fails', async () => {
  const { open, held } = fakeApp({ answer: () => hold })
  const screen = await open(Notice)
  expect(screen.awaited?.status).toBe('loading')
  await held[0]!.release()
  expect(screen.awaited?.status).toBe('catch')

  screen.awaited!.onRetry()
  await settled()
  expect(screen.awaited?.status).toBe('loading')
  await held[1]!.release(rows({ id: 1 }))
  expect(screen.awaited).toBeUndefined()

  screen.ionViewWillEnter()
  await settled()
  expect(screen.awaited).toBeUndefined()
  await held[2]!.release()
  expect(screen.awaited).toBeUndefined()
})

it('is not failed by a read that a newer one has overtaken', async () => {
  const { open, held } = fakeApp({ answer: () => hold })
  const screen = await open(Notice)
  screen.ionViewWillEnter()
  await settled()
  await held[0]!.release()
  expect(screen.awaited?.status).toBe('loading')
})
