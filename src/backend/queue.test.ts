import { expect, it } from 'vitest'
import { queue } from './queue'

it('a queue runs the next function after one that has failed', async () => {
  const inTurn = queue()
  await expect(inTurn(() => Promise.reject(new Error('no storage')))).rejects.toThrow('no storage')
  expect(await inTurn(async () => 'done')).toBe('done')
})
