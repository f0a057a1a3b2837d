import { expect, it } from 'vitest'
import { NewDate } from '../../backend/times'
import { holidaysIn, weeksOf, type TimePlanSetting } from './calendar'

it.each([
  ['2024-09', 5, '2024-09-01', '2024-10-05'], // begins on a Sunday
  ['2025-03', 6, '2025-02-23', '2025-04-05'],
  ['2026-02', 4, '2026-02-01', '2026-02-28'],
  ['2024-12', 5, '2024-12-01', '2025-01-04'],
  ['2025-01', 5, '2024-12-29', '2025-02-01'],
])('%s takes %i weeks, from %s to %s', (month, count, first, last) => {
  const weeks = weeksOf(new Date(`${month}-01T00:00`))
  expect(weeks.map((week) => week.length)).toEqual(Array(count).fill(7))
  expect([weeks[0]![0]!, weeks.at(-1)![6]!].map((day) => NewDate(4, day))).toEqual([first, last])
})

const plan = (begin_time: string, end_time: string, plan_title: string, plan_type = '法定假') => ({
  begin_time,
  end_time,
  plan_title,
  plan_type,
})
const newYear = plan('2024-12-30 00:00:00', '2025-01-01 00:00:00', '元旦')

it.each<[string, string, TimePlanSetting[], string[]]>([
  ['nothing if nothing is planned', '2024-11', [newYear], []],
  ['a plan that crosses the end of the year', '2024-12', [newYear], ['12月30日-1月1日: 元旦']],
  ['the same plan in January', '2025-01', [newYear], ['12月30日-1月1日: 元旦']],
  [
    'only the visible days of a plan',
    '2024-10',
    [plan('2024-09-20', '2024-10-07', '假期')],
    ['9月29日-10月7日: 假期'],
  ],
  [
    'a plan in two parts if another one interrupts it',
    '2024-10',
    [plan('2024-10-01', '2024-10-07', '国庆节'), plan('2024-10-03', '2024-10-03', '运动会', '活动')],
    ['10月1日-10月2日: 国庆节', '10月3日: 运动会', '10月4日-10月7日: 国庆节'],
  ],
  [
    'consecutive days with the same title and type as one entry',
    '2024-10',
    [
      plan('2024-10-14', '2024-10-14', '考试'),
      plan('2024-10-15', '2024-10-15', '考试'),
      plan('2024-10-16', '2024-10-16', '考试', '活动'),
    ],
    ['10月14日-10月15日: 考试', '10月16日: 考试'],
  ],
  [
    'separate days with the same title as two entries',
    '2024-10',
    [plan('2024-10-14', '', '讲座'), plan('2024-10-16', '', '讲座')],
    ['10月14日: 讲座', '10月16日: 讲座'],
  ],
  ['no plan without a title', '2024-10', [plan('2024-10-14', '2024-10-15', '')], []],
])('the summary of a month lists %s', (_, month, plans, lines) => {
  const days = weeksOf(new Date(`${month}-01T00:00`)).flat()
  expect(holidaysIn(days, plans).map(({ day, title }) => `${day} ${title}`)).toEqual(lines)
})
