import { expect, it } from 'vitest'
import { fakeApp, hold, rows, settled } from '../testing/fakeApp'

it('loads the dictionary once for all callers, and again after a lost response', async () => {
  const { app, held } = fakeApp({ user: null, answer: () => hold })
  const load = () => void app.dictionary.lists.known()
  const answer = async (...given: object[]) => {
    await settled()
    await held.shift()!.release(given[0])
  }
  load()
  load()
  await answer()
  load()
  load()
  await answer(rows({ type: 'payway', value: '1', dic_item_ch: '微信' }))
  load()
  await settled()
  expect([app.dictionary.getDictDisp('payway', 1), held]).toEqual(['微信', []])
})
