import { expect, it } from 'vitest'
import { fakeApp, hold, rows, settled } from '../testing/fakeApp'

it('keeps the lists of one answer when another read, sent at the same time, gets none', async () => {
  const { app, held } = fakeApp({ answer: () => hold })
  const loads = [app.dictionary.load(), app.dictionary.load()] // the login's and the home tab's
  await settled()
  await held[0]!.release(rows({ type: 'payway', value: '1', dic_item_ch: '微信' }))
  await held[1]!.release()
  await Promise.all(loads)
  expect(app.dictionary.getDictDisp('payway', 1)).toBe('微信')
})
