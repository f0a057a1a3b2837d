import { expect, it } from 'vitest'
import { School } from './school'
import { schools } from './schools'
import { askerAt, where } from './testing'

it('a bed can be written again by its holder, and by nobody else', () => {
  const ask = askerAt(new School(schools[0]))
  const serviceName = 'srv_stu_dormitory_info_basic_student'
  const data = { dormitory_id: '3402', dormitory_bed_no: 1 }
  const take = (uid: string) => () =>
    ask(`S${uid}`, 'commonUpdate', { serviceName, condition: where({ uid }), data })
  take('2008')()
  expect(take('2008')).not.toThrow()
  expect(take('2006')).toThrow('该床位已被占用')
})

it.each([
  ['T1006', 'S2007', 1, true],
  ['T1005', 'S2007', 1, false], // he is in charge of the keys
  ['S2007', 'S2007', 4, true], // with the station's code
  ['S2008', 'S2007', 4, false],
])('%s confirms for %s step %i: %s', (number, uid, step_id, isAllowed) => {
  const ask = askerAt(new School(schools[0]))
  const record = { serviceName: 'srv_stu_new_register_record', data: { uid, step_id } }
  const confirm = expect(() => ask(number, 'commonAdd', record))
  if (isAllowed) confirm.not.toThrow()
  else confirm.toThrow('不负责')
})
