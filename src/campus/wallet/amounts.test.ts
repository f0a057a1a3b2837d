import { expect, it } from 'vitest'
import { fenOf, yuanOf } from '../../backend/money'
import { formatCurrency, typedAmount } from './amounts'

it.each([
  [1000.125, '1,000.13'],
  [1.005, '1.01'],
  [9876.5, '9,876.50'],
  ['$1,234,567', '1,234,567.00'],
  [-5, '-5.00'],
  ['zehn', '0.00'],
])('%s yuan is shown as %s', (value, text) => expect(formatCurrency(value)).toBe(text))

it.each([
  ['12.5', '12.5'],
  ['1,200', '1200'],
  ['0.005', '0.01'], // the rounded amount is both checked and paid
  ['0.004', undefined],
  ['.5', '0.5'],
  ['-3', undefined],
  [' ', undefined],
  ['1,5', undefined],
  ['1e3', undefined],
  ['9'.repeat(20), undefined],
])('reads the typed text "%s" as the amount %s', (typed, amount) => expect(typedAmount(typed)).toBe(amount))

it.each([
  [0.29, 29],
  [1.13, 113],
  ['19.99', 1999],
  [10000.01, 1000001],
])('%s yuan are %i fen', (yuan, fen) => expect(fenOf(yuan)).toBe(fen))

it.each([
  ['1,250.00', 1250],
  [0, 0], // a red packet may cover all of an order
  [null, undefined],
  ['免费', undefined],
])("an order's amount of %j is %j yuan", (amount, yuan) => expect(yuanOf(amount)).toBe(yuan))
