import { expect, it } from 'vitest'
import { isSame } from './sameParams'

class Opener {
  self = this
}
const previousPage = new Opener()
const tap = (id: number) => ({ previousPage, room: { id, units: [{ hour: 8 }] }, done: () => id })

it.each([
  ['the same row, copied for each tap', tap(1), tap(1), true],
  ['another row', tap(1), tap(2), false],
  ['a longer list', { ids: [1] }, { ids: [1, 2] }, false],
  ['a null for a map', { room: null }, { room: {} }, false],
  ['another opener', { previousPage }, { previousPage: new Opener() }, false],
])('%s', (_, one, other, expected) => expect(isSame(one, other)).toBe(expected))
