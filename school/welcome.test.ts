import { expect, it } from 'vitest'
import { School } from './school'
import { schools } from './schools'
import { askerAt, where } from './testing'

it('a new student can take one free bed once the selection has begun, and may repeat this choice', () => {
  const school = new School(schools[0])
  const ask = askerAt(school)
  const serviceName = 'srv_stu_dormitory_info_basic_student'
  const take =
    (number: string, bed = 1, uid = number) =>
    () =>
      ask(`S${number}`, 'commonUpdate', {
        serviceName,
        condition: where({ uid }),
        data: { dormitory_id: '3402', dormitory_bed_no: bed },
      })
  const begin = (begin_time: string) => {
    const plans = school.store.rows('srv_public_calendar_time_plan_setting')
    plans.find(({ plan_type }) => plan_type === '宿舍选择开始时间')!.begin_time = begin_time
  }
  begin('2999-01-01')
  expect(take('2008')).toThrow('还没有到选择床位的时间')
  begin('2020-01-01')
  take('2008')()
  expect(take('2008')).not.toThrow()
  expect(take('2008', 3)).toThrow('您已经选择过床位')
  expect(take('2007')).toThrow('该床位已被占用')
  expect(take('2007', 3, '2008')).toThrow('只能为本人')
})

it.each([
  ['T1006', 'S2007', 1, true],
  ['T1005', 'S2007', 1, false], // T1005 is in charge of step 4 (the keys), not of step 1
  ['S2007', 'S2007', 4, true], // the student's own step, at a station
  ['S2008', 'S2007', 4, false],
])('%s may confirm for student %s step %i: %s', (number, uid, step_id, isAllowed) => {
  const ask = askerAt(new School(schools[0]))
  const record = { serviceName: 'srv_stu_new_register_record', data: { uid, step_id } }
  const confirm = expect(() => ask(number, 'commonAdd', record))
  if (isAllowed) confirm.not.toThrow()
  else confirm.toThrow('不负责')
})
