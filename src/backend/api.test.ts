import { afterEach, expect, it, vi } from 'vitest'
import { Api } from './api'
import type { Stage } from './stage'

afterEach(() => vi.unstubAllGlobals())

it('keeps the answers of a user who has left from everybody', async () => {
  const answers: ((answer: Response) => void)[] = []
  vi.stubGlobal('fetch', () => new Promise((resolve) => answers.push(resolve)))
  const api = new Api({} as Stage)
  const mine = { serviceName: 'userService_select', queryMethod: 'selectByUser' }

  const before = api.post(mine)
  api.endSession()
  const after = api.post(mine)
  for (const answer of answers) answer(Response.json({ data: [{ uid: '1001' }] }))
  expect(await before).toBeUndefined()
  expect(await after).toEqual({ data: [{ uid: '1001' }] })
})
