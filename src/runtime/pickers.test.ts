import { expect, it } from 'vitest'
import { finder, input, plainAdd, recordsOf } from '.'
import { contains, eq, type Row } from '../backend/records'
import { fakeApp } from '../testing/fakeApp'
import { choose, pickRecord } from './pickers'

const people = { ...recordsOf('srv_people', 'number', 'name'), conditionList: [eq('state', '在职')] }
const columns = {
  person: finder('联系人', people, { fieldsMap4Finder: { mobile: 'phone' } }),
  phone: input('电话'),
}
const form = plainAdd({ title: '', service: 'srv_a', columns, fields: ['person', 'phone'] })

it('a picker searches for the keyword among the records that it offers', async () => {
  const { open, asked } = fakeApp({ replies: { modal: (_, dialog) => dialog!.search('王') } })
  await pickRecord((await open(form)).field('person'))
  expect(asked.at(-1)!.condition).toEqual([eq('state', '在职'), contains('name', '王')])
})

it.each<[string, string, Row[], string | undefined]>([
  ['replaces a typed phone number with that of the person', '9', [{ mobile: '1' }], '1'],
  ['keeps a typed phone number if the person has none', '9', [{}], '9'],
  ['removes the number of the previous person if the new one has none', '', [{ mobile: '1' }, {}], undefined],
])('picking a person %s', async (_, typed, people, phone) => {
  const picked = people.map((row, number) => ({ number, ...row }))
  const { open } = fakeApp({ replies: { modal: () => picked.shift() } })
  const screen = await open(form)
  screen.field('phone').value = typed
  while (picked.length) await pickRecord(screen.field('person'))
  expect(screen.field('phone').value).toBe(phone)
})

it('when a picked person is cleared, the phone number goes too, unless the user has typed another', async () => {
  const screen = await fakeApp({ replies: { modal: () => ({ number: 7, mobile: '1' }) } }).open(form)
  const clear = async (typed?: string) => {
    await pickRecord(screen.field('person'))
    if (typed) screen.field('phone').value = typed
    choose(screen.field('person'))
    return screen.record
  }
  expect(await clear()).toEqual({ person: null, phone: null })
  expect(await clear('9')).toEqual({ person: null, phone: '9' })
})
