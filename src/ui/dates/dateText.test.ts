import { expect, it } from 'vitest'
import { dateText, partsOf, shownDate, stepDay, timeIn } from './dateText'

it.each([
  ['2019-05-10 09:30:00', '2019/05/10 09:30', '2019-05-10 09:30:00'],
  ['2019-05-10T09:30:00.000Z', '2019/05/10 09:30', '2019-05-10 09:30:00'],
  ['20190510093000', '2019/05/10 09:30', '2019-05-10 09:30:00'],
  ['2019-05-10', '2019/05/10 00:00', '2019-05-10 00:00:00'],
  ['', '', undefined],
  [null, '', undefined],
])('%s shows as "%s", whatever the time zone', (text, shown, written) => {
  expect(shownDate(text, true)).toBe(shown)
  const parts = partsOf(text)
  expect(parts && dateText(parts, true)).toBe(written)
})

it.each([
  ['8:05', '08:05'],
  ['21:30:15', '21:30'],
  ['2019-05-10 09:30:00', '09:30'],
  [null, ''],
])('the time in %s is "%s"', (text, time) => expect(timeIn(text)).toBe(time))

it('changes 31 February to the last day of February', () => {
  expect(dateText([2023, 2, 31, 0, 0], false)).toBe('2023-02-28')
})

it.each([
  ['2019-03-05', 'pre', '2019-3-4'],
  ['2019-3-11', 'pre', '2019-3-10'],
  ['2020-03-01', 'pre', '2020-2-29'],
  ['2020-2-28', 'next', '2020-2-29'],
  ['2020-2-29', 'next', '2020-3-1'],
  ['2019-12-31', 'next', '2020-1-1'],
] as const)('from %s the day step "%s" leads to %s', (day, direction, reached) => {
  expect(stepDay(day, direction)).toBe(reached)
})
