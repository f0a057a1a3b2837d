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

it.each([
  ['T1006', 'S2007', 1, true],
  ['T1005', 'S2007', 1, false], // he is in charge of the keys
  ['S2007', 'S2007', 4, true], // with the station's code
  ['S2008', 'S2007', 4, false],
])('%s confirms for %s step %i: %s', (number, uid, step_id, isAllowed) => {
  const write = writerAt(new School(schools[0]))
  const confirm = expect(() => write(number, 'commonAdd', 'srv_stu_new_register_record', { uid, step_id }))
  if (isAllowed) confirm.not.toThrow()
  else confirm.toThrow('不负责')
})
