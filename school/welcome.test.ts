import { expect, it } from 'vitest'
import type { Query, Row } from './query'
import { School } from './school'
import { schools } from './schools'
import { serve } from './services'

function writerAt(school: School) {
  return (number: string, queryMethod: string, serviceName: string, data: Row) => {
    const user = school.account(number)!
    const query: Query = {
      serviceName,
      queryMethod,
      data: [data],
      condition: [{ colName: 'uid', value: user.uid }],
    }
    return serve(queryMethod, { school, user, query, data, url: new URL('http://school') })
  }
}

it('a bed can be written again by its holder, and by nobody else', () => {
  const write = writerAt(new School(schools[0]))
  const bed = { dormitory_id: '3402', dormitory_bed_no: 1 }
  const take = (number: string) => () =>
    write(number, 'commonUpdate', 'srv_stu_dormitory_info_basic_student', bed)
  take('S2008')()
  expect(take('S2008')).not.toThrow()
  expect(take('S2006')).toThrow('该床位已被占用')
})

it('a step is confirmed once for each student', () => {
  const write = writerAt(new School(schools[0]))
  const confirm = (uid: string) => () =>
    write('T1006', 'commonAdd', 'srv_stu_new_register_record', { uid, step_id: 1 })
  confirm('S2008')()
  expect(confirm('S2007')).not.toThrow()
  expect(confirm('S2008')).toThrow('该步骤已经确认')
})
