import { expect, it } from 'vitest'
import { starsOf } from './stars'

const marks = { full: '★', half: '½', empty: '☆' }

it.each([
  [4.2, '★★★★½'],
  ['3', '★★★☆☆'],
  [0.5, '½☆☆☆☆'],
  [-1, '☆☆☆☆☆'],
  [7, '★★★★★'],
  [null, ''],
  ['', ''],
])('a score of %s shows %s', (score, shown) => {
  expect(starsOf(score).map((star) => marks[star])).toEqual([...shown])
})
