import { expect, it } from 'vitest'
import { qrModules } from './qrModules'

it.each([
  [10, 49],
  [192, 49], // the most that version 8 holds
  [193, 73], // version 14 at level H
  [3000, undefined],
])('a text of %i bytes gets a code that is %s modules wide', (length, size) => {
  expect(qrModules('x'.repeat(length), 8)?.size).toBe(size)
})
