import { expect, it } from 'vitest'
import { isSame } from './sameParams'

class Opener {
  self = this
}
const previousPage = new Opener()
const tap = (id: number) => ({ previousPage, room: { id, units: [{ hour: 8 }] }, done: () => id })

it.each([
  ['taps on the same row are equal, although each tap copies it', tap(1), tap(1), true],
  ['taps on different rows differ', tap(1), tap(2), false],
  ['lists of different lengths differ', { ids: [1] }, { ids: [1, 2] }, false],
  ['null and an empty object differ', { room: null }, { room: {} }, false],
  ['taps on different screens differ', { previousPage }, { previousPage: new Opener() }, false],
])('%s', (_, one, other, expected) => expect(isSame(one, other)).toBe(expected))
