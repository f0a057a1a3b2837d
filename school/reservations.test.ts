import { expect, test } from 'vitest'
import { School } from './school'
import { schools } from './schools'
import { askerAt } from './testing'

const serviceName = 'srv_oa_meeting_room_reserve_apply'

test('a returned reservation can be moved only to a free time that ends after it begins', () => {
  const school = new School(schools[0])
  const ask = askerAt(school)
  const returned = school.store.rows(serviceName).find(({ proc_state }) => proc_state === '待提交')!
  const { create_user, proc_instance_no, meeting_room_id, use_date } = returned
  const handIn = (user: unknown, begin_time_unit: string, end_time_unit: string, more = {}) => {
    const data = { begin_time_unit, end_time_unit, ...more }
    return ask(String(user), 'startProc', {
      serviceName,
      proc_name: 'proc-oa-meeting-room-reserve-apply',
      data,
      ...(user === create_user && { proc_instance_no }),
    })
  }
  handIn('T1003', '19:00', '20:00', { meeting_room_id, use_date })
  expect(() => handIn(create_user, '19:30', '21:00')).toThrow('该时间段已被预定')
  expect(() => handIn(create_user, '18:00', '17:00')).toThrow('结束时间必须晚于开始时间')
  handIn(create_user, '20:00', '21:00')
  const stored = school.store.rows(serviceName).find(({ id }) => id === returned.id)
  expect(stored).toMatchObject({ begin_time_unit: '20:00', proc_state: '部门审核' })
})
