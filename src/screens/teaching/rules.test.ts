import { afterEach, beforeEach, describe, expect, it, vi } from 'vitest'
import type { Row } from '../../backend/records'
import { NewDate } from '../../backend/times'
import { semesterAt, stepWeek, weekRange, type Direction } from './calendar'
import { creditSum } from './credits'
import { gridOf } from './grid'
import { bookingOf, getClassNoStr } from './sections'

// In Los Angeles, daylight saving time began on 10 March 2019, and the days begin later than in UTC.
describe.each(['Asia/Shanghai', 'America/Los_Angeles'])('the calendar in %s', (zone) => {
  beforeEach(() => void vi.stubEnv('TZ', zone))
  afterEach(() => void vi.unstubAllEnvs())

  const spring = { begin_time: '2019-02-25', end_time: '2019-07-03' }
  const summer = { begin_time: '2019-07-01', end_time: '2019-08-20' }
  const autumn = { begin_time: '2019-09-01', end_time: '2020-01-06' } // from a Sunday to a Monday

  it.each([
    ['2019-02-24T23:59:59', undefined],
    ['2019-02-25T00:00:00', spring],
    ['2019-07-02T12:00:00', summer],
    ['2019-08-20T23:59:59.000', summer],
    ['2019-08-20T23:59:59.001', undefined],
  ])('the moment %s is in the semester %j', (moment, semester) => {
    const odd = [
      { begin_time: null, end_time: '2030-01-01' },
      { begin_time: '2019-01-01', end_time: '2019-13-45' },
    ]
    expect(semesterAt([spring, summer, ...odd], new Date(moment))).toBe(semester)
  })

  it.each([
    ['2019-02-25', 1, '02.25', '03.03'],
    ['2019-02-27', '3', '03.11', '03.17'],
    ['2019-03-02', 0, '02.18', '02.24'],
    ['2019-09-01', 1, '09.02', '09.08'],
    ['2019-09-01', 18, '12.30', '01.05'],
    ['2019-09-01', '五', '', ''],
  ])('term from %s: week %s runs from %s to %s', (begin, week, monday, sunday) => {
    expect(weekRange(begin, week)).toEqual([monday, sunday])
  })

  it.each<[string, Direction, Row | undefined, string | undefined]>([
    ['2019-03-04', 'next', spring, '2019-03-11'],
    ['2019-03-03', 'pre', spring, undefined], // a Sunday ends its week
    ['2019-03-08', 'pre', spring, '2019-03-01'],
    ['2020-01-03', 'pre', autumn, '2019-12-27'],
    ['2019-09-03', 'pre', autumn, '2019-08-27'],
    ['2019-08-27', 'pre', autumn, undefined],
    ['2020-01-05', 'next', autumn, '2020-01-12'],
    ['2020-01-06', 'next', autumn, undefined],
    ['2019-03-04', 'next', undefined, undefined],
  ])('from %s the step "%s" in %j leads to %s', (browsed, direction, semester, reached) => {
    const date = stepWeek(new Date(`${browsed}T23:30`), direction, semester)
    expect(date && NewDate(4, date)).toBe(reached)
  })
})

it.each<[string, [string | null, Row][], string[], number]>([
  ['an empty week', [], [], 11],
  [
    'sections that the server has sorted as texts',
    [
      ['11-12节', { monday: 'A' }],
      ['3节', { monday: 'B', sunday: 'C' }],
    ],
    ['B 0 3-3', 'A 0 11-12', 'C 6 3-3'],
    12,
  ],
  [
    'three courses that start together',
    [
      ['1-2节', { tuesday: 'X' }],
      ['1-4节', { monday: 'Y' }],
      ['1节', { friday: 'Z' }],
    ],
    ['Y 0 1-4', 'X 1 1-2', 'Z 4 1-1'],
    11,
  ],
  [
    'overlapping courses',
    [
      ['2-3节', { monday: 'late' }],
      ['1-2节', { monday: 'A' }],
      ['1-4节', { monday: 'second' }],
      ['3-4节', { monday: 'B' }],
    ],
    ['A 0 1-2', 'B 0 3-4'],
    11,
  ],
  [
    'invalid rows',
    [
      [null, { monday: 'A' }],
      ['4-3节', { monday: 'B' }],
      ['1-2节', { monday: '' }],
      ['2节', { monday: 'C' }],
    ],
    ['C 0 2-2'],
    11,
  ],
])('the grid has the right courses for %s', (_, bands, drawn, sections) => {
  const grid = gridOf(bands.map(([course_section, days]) => ({ course_section, ...days })))
  expect(grid.courses.map(({ text, day, first, last }) => `${text} ${day} ${first}-${last}`)).toEqual(drawn)
  expect(grid.sections).toBe(sections)
})

it.each([
  ['综合楼_302', '302'],
  ['A_B_C', 'B_C'],
  ['多媒体教室一', '多媒体教.'],
  ['ABCDEFGH', 'ABCDEFGH'],
  ['ABCDEFGHI', 'ABCD.'],
  ['楼_', ''],
  [null, ''],
])('the short name of %s is "%s"', (name, short) => {
  expect(getClassNoStr(name)).toBe(short)
})

it.each([
  [[10, 1, 2], '1,2,10', 515],
  [[12], '12', 2048],
])('the sections %j are booked as the list %s and the bit mask %i', (chosen, jiecistr, jiecinum) => {
  expect(bookingOf(chosen)).toEqual({ jiecistr, jiecinum })
})

it.each([
  [[3, null, '2.5', ''], 5.5],
  [[0.1, 0.2, '0.125'], 0.425],
  [[null], 0],
  [[], undefined],
])('the credits %j add up to %s', (credits, sum) => {
  expect(creditSum(credits.map((course_credit_total) => ({ course_credit_total })))).toBe(sum)
})
