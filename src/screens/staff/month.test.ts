import { afterEach, expect, it, vi } from 'vitest'
import { fakeApp, hold, rows, settled } from '../../testing/fakeApp'
import { Attendance } from './Attendance'
import { boundsOf, createWeekNumber, linesOf, weekdaysOf } from './month'

afterEach(() => {
  vi.useRealTimers()
  vi.unstubAllEnvs()
})

it.each([
  [2019, 2, '2019-2-28', '周五', [7, 7, 7, 7]],
  [2020, 2, '2020-2-29', '周六', [7, 7, 7, 7, 1]],
  [2019, 9, '2019-9-30', '周日', [7, 7, 7, 7, 2]],
  [2019, 5, '2019-5-31', '周三', [7, 7, 7, 7, 3]],
])('%i-%i ends on %s, begins on %s and fills rows of %j days', (year, month, last, weekday, lengths) => {
  const days = Array.from({ length: Number(last.slice(-2)) }, (_, index) => index + 1)
  const grid = createWeekNumber(
    { year, month },
    days.map((day) => ({ attendance_date: `${year}-${month}-${day}` })),
  )
  expect(boundsOf({ year, month })).toEqual([`${year}-${month}-1`, last])
  expect(weekdaysOf({ year, month })[0]).toBe(weekday)
  expect(grid.map((line) => line.filter(Boolean).length)).toEqual(lengths)
})

it.each(['Asia/Shanghai', 'America/Los_Angeles'])(
  'in the time zone %s, days stay in the column of their weekday if other days have no report',
  (zone) => {
    vi.stubEnv('TZ', zone)
    const dates = ['2019-05-03', '2019-05-05 00:00:00', '2019-05-20', '2019-06-02', null]
    const grid = createWeekNumber(
      { year: 2019, month: 5 },
      dates.map((attendance_date) => ({ attendance_date })),
    )
    const drawn = grid.map((line) =>
      line.map((cell) => (cell ? cell.day + (cell.isWeekend ? '!' : '') : '.')).join(' '),
    )
    expect(drawn).toEqual(['. . 3 . 5! . .', '. . . . . 20 .'])
  },
)

it.each([
  [0, '0', 0, ['正常 normalState', '正常 normalState']],
  ['1', 0, '0', ['迟到 unnormalState', '正常 normalState']],
  [null, 1, null, ['早退 unnormalState']],
  [0, '', '1', ['缺勤 unnormalState', '缺勤 unnormalState']],
  [0, 2, undefined, ['正常 plain', ' plain']],
  [undefined, null, 1, []],
])(
  'a report with late %j, early %j and absent %j shows %j',
  (is_late_1st, is_leave_early_1st, is_absenteeism, expected) => {
    const lines = linesOf({ is_late_1st, is_leave_early_1st, is_absenteeism })
    expect(lines.map(({ text, look = 'plain' }) => `${text} ${look}`)).toEqual(expected)
  },
)

it('the months go back without limit and forward to the current one, and late responses are ignored', async () => {
  vi.setSystemTime(new Date(2019, 0, 31))
  const { open, asked, held } = fakeApp({ answer: () => hold })
  const screen = await open(Attendance)
  void screen.getPrevMonth()
  void screen.getNextMonth()
  void screen.getNextMonth()
  await settled()
  const [january, december] = [
    ['2019-1-1', '2019-1-31'],
    ['2018-12-1', '2018-12-31'],
  ]
  expect(asked.map(({ condition }) => condition![0]!.value)).toEqual([january, december, january, january])

  await held[3]!.release(rows({ attendance_date: '2019-01-02' }))
  await held[1]!.release(rows({ attendance_date: '2018-12-03' }))
  expect(screen.realData.flat().flatMap((cell) => cell?.day ?? [])).toEqual([2])
})
