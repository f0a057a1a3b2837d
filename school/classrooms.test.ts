import { expect, onTestFinished, test, vi } from 'vitest'
import type { Row } from './query'
import { School } from './school'
import { schools } from './schools'
import { askerAt, where } from './testing'

test('a booking occupies its sections at once, and is approved half a minute later', () => {
  vi.useFakeTimers()
  onTestFinished(() => void vi.useRealTimers())
  const school = new School(schools[0])
  const ask = askerAt(school)
  const serviceName = 'srv_tch_classroom_take_up_apply'
  const book = (start_date: string, section_no: number) =>
    ask('T1001', 'startProc', {
      serviceName,
      proc_name: 'proc-tch-classroom-take-up-apply',
      data: { tch_space_no: 'A101', start_date, section_no },
    })

  book('2019-03-04', 0b110)
  expect(() => book('2019-3-4', 0b1100)).toThrow('第3节已被占用')
  const { data } = ask('T1001', 'select', {
    serviceName: 'srv_tch_classroom_take_up_info_select',
    condition: where({ date: '2019-3-4' }),
  })
  expect((data as Row[])[0]).toMatchObject({
    date: '2019-03-04',
    j1: '未占用',
    j2: '占用',
    j3: '占用',
    j4: '未占用',
  })

  const stateAfter = (seconds: number) => (
    vi.advanceTimersByTime(seconds * 1000),
    school.store.rows(serviceName).at(-1)!.proc_state
  )
  expect([stateAfter(29), stateAfter(1)]).toEqual(['教务处审核', '完成'])
})
