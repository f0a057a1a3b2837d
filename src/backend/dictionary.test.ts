import { expect, it } from 'vitest'
import type { Api } from './api'
import { DictionaryCache } from './dictionary'
import type { Response } from './records'

it('keeps the lists of one answer when another read, sent at the same time, gets none', async () => {
  const answers: ((answer?: Response) => void)[] = []
  const api = { select: () => new Promise((resolve) => answers.push(resolve)) }
  const dictionary = new DictionaryCache(api as unknown as Api)
  const loads = [dictionary.load(), dictionary.load()] // the login's and the home tab's
  answers[0]!({ data: [{ type: 'payway', value: '1', dic_item_ch: '微信' }] })
  answers[1]!()
  await Promise.all(loads)
  expect(dictionary.getDictDisp('payway', 1)).toBe('微信')
})
