import { expect, it } from 'vitest'
import { getdeptname, getTime, subTitle } from './bulletins'

it.each([
  ['2018-09-03 08:05:00', 'android', '2018-9-3 8:05'],
  ['2018-12-10 00:00:59', 'android', '2018-12-10 0:00'],
  [null, 'android', ''],
  ['昨天', 'android', '昨天'],
  ['2018-09-03 08:05:00', 'ios', '2018-09-03 08:05:00'],
])('the time "%s" on %s is shown as "%s"', (text, platform, shown) => {
  expect(getTime(text, platform)).toBe(shown)
})

it('cuts department names and titles that are too long for a row', () => {
  const departments = [{ dept_number: 'D1', dept_name: '电子信息工程系' }]
  expect(getdeptname('D1', departments)).toBe('电子信息工程...')
  expect(getdeptname('D2', departments)).toBe('D2')
  expect(getdeptname('7', [{ dept_number: 7 as never, dept_name: '后勤处' }])).toBe('后勤处')
  expect(subTitle(null)).toBe('')
  expect(subTitle('一'.repeat(20))).toHaveLength(20)
  expect(subTitle('一'.repeat(21))).toBe(`${'一'.repeat(20)}...`)
})
