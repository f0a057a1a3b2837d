import { expect, it } from 'vitest'
import { costOf, sumOf, twoDecimals } from './money'

it.each([
  [12.5, '12.50'],
  ['19.99', '19.99'],
  [1.005, '1.01'],
  [-1.005, '-1.01'],
  [-0.001, '0.00'],
  ['1,250.50', '1250.50'],
  ['-12,480.55', '-12480.55'],
  ['1,5', '0.00'], // may be meant as 1.5
  [null, '0.00'],
  ['十', '0.00'],
])('formats the amount %s as %s', (yuan, text) => expect(twoDecimals(yuan)).toBe(text))

it('adds and multiplies exactly, whether amounts come as numbers, texts or null', () => {
  expect(sumOf([0.1, '0.2', null])).toBe(0.3)
  expect(sumOf([costOf('1.1', '3'), costOf(5, null), -0.1])).toBe(3.2)
})
