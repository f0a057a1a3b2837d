import { expect, it } from 'vitest'
import { axisOf, ruleshow, showtime } from './timeline'

const period = (use_start: unknown, use_end: unknown) => ({ use_start, use_end })
const near = (percent: number) => expect.closeTo(percent, 2)

it.each([
  ['2018-03-05 08:00', '2018-03-05 12:00', '2018/3/5 00:00', '2018/3/5 23:59', 16.67, 33.36, 16.68],
  ['2018-03-05 08:00', '2018-03-06 10:00:00', '2018/03/05 08:00', '2018/03/06 10:00:00', 15.37, 0, 100],
  ['2018-01-31 22:00', '2018-02-01 06:00', '2018/01/31 22:00', '2018/02/01 06:00', 49.97, 0, 100],
  ['2018-12-31 20:00', '2019-1-1 08:00', '2018/12/31 20:00', '2019/1/1 08:00', 33.31, 0, 100],
])(
  'an application from %s to %s has the axis %s to %s',
  (from, to, show_startime, show_endtime, segment, left, width) => {
    const axis = axisOf(period(from, to))!
    expect(axis).toMatchObject({ show_startime, show_endtime })
    expect(ruleshow(axis)).toEqual(near(segment))
    expect(showtime(axis, [period(from, to)])).toEqual([{ left: near(left), width: near(width) }])
  },
)

it.each([
  ['2018-03-05 08:00', undefined],
  ['周一 8', '2018-03-05 08:00'],
  ['周一 8', '周一 9'],
])('an application from %s to %s has no axis', (from, to) => expect(axisOf(period(from, to))).toBeUndefined())

it.each(['2018-03-05 08:00', '2018-03-04 18:00'])(
  'an application that begins on 5 March at 12:00 and ends before that (%s) has the axis of its first day',
  (to) => {
    const day = { show_startime: '2018/3/5 00:00', show_endtime: '2018/3/5 23:59' }
    expect(axisOf(period('2018-03-05 12:00', to))).toMatchObject(day)
  },
)

it.each([
  ['2018-03-04 20:00', '2018-03-05 09:00', [[0, 37.53]]],
  ['2018-03-05 22:00', '2018-03-06 02:00', [[91.73, 8.27]]],
  ['2018-03-01 00:00', '2018-03-09 00:00', [[0, 100]]],
  ['2018-03-04 08:00', '2018-03-05 00:00', []],
  ['2018-03-06 08:00', '2018-03-06 09:00', []],
  ['2018-03-05 12:00', '2018-03-05 08:00', []],
  [null, '2018-03-05 08:00', []],
])('on the axis of 5 March, a busy time from %s to %s has the bars %j', (from, to, bars) => {
  const axis = axisOf(period('2018-03-05 08:00', '2018-03-05 12:00'))!
  expect(showtime(axis, [period(from, to)]).map(({ left, width }) => [left, width])).toEqual(
    bars.map((bar) => bar.map(near)),
  )
})
