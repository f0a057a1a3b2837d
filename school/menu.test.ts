import { expect, test } from 'vitest'
import { isInMenuOf, menu } from './menu'
import { School } from './school'
import { schools } from './schools'

const all = schools.map((info) => new School(info))

test.each<[Parameters<typeof menu>[3], string[]]>([
  [{}, ['T1001', 'T1004', 'S2001', 'M3001']],
  [{ for: 'staff' }, ['T1001', 'T1004']],
  [{ for: ['S2001', 'M3001'] }, ['S2001', 'M3001']],
  [{ for: 'students', at: ['pelmo', 'dresk'] }, ['S2001']],
  [{ at: ['tavro'] }, []],
  [{ right: 'payslips_select' }, ['T1004']],
])('at the first school, a menu entry with the conditions %j is visible to %j', (audience, numbers) => {
  const school = new School(schools[0])
  school.rights.set('payslips_select', (user) => user.user_number === 'T1004')
  const entry = menu('工资', 'payslips', 'cash', audience)
  const sees = (number: string) => isInMenuOf(entry, school.account(number)!, school)
  expect(['T1001', 'T1004', 'S2001', 'M3001'].filter(sees)).toEqual(numbers)
})

// Users and end-to-end tests find an entry by its name alone.
test.each(all)('at $info.edition, no user has two menu entries with the same name', (school) => {
  for (const user of school.store.rows('userService')) {
    const entries = school.store.rows('userMenuService').filter((entry) => isInMenuOf(entry, user, school))
    const names = entries.map((entry) => entry.app_name)
    const twice = names.filter((name, index) => names.indexOf(name) !== index)
    expect(twice, String(user.user_number)).toEqual([])
  }
})
