// A user corrects or deletes a record, on any screen that can do so. Nothing else may change.
import { expect } from 'vitest'
import { isEmpty, textOf, type Row } from '../src/backend/records'
import { means } from './person'
import { changes, recordOf, textOn } from './records'
import { worlds } from './World'

worlds(async (world) => {
  const { dice } = world
  const { name, button, service, isDeletion } = dice.pick(changes)
  const { sample, phone } = recordOf(world, service)
  const open = () => phone.open(name, sample)

  const screen = await open()
  const { id } = screen.mainModel
  const row = () => world.row(service, { id })
  const before = world.rows(service).map(filled)
  const field = textOn(screen)
  const column = field?.info.name ?? ''
  const text = field?.info.inputType ? '2' : `${textOf(field?.value)}改`

  await means(phone, {
    what: `"${button}" on ${name}`,
    async prepare() {
      const form = phone.on(name) ?? (await open())
      if (!isDeletion) form.field(column).value = text
      return phone.button(form, button)
    },
    async sees() {
      const form = await open()
      return +(isDeletion ? !form.isRecordRead : form.field(column).value === text)
    },
    stored: () => +(isDeletion ? !row() : row()[column] === text),
  })
  const after = isDeletion
    ? before.filter((one) => one.id !== id)
    : before.map((one) => (one.id === id ? { ...one, [column]: text } : one))
  expect(world.rows(service).map(filled)).toEqual(after)
})

const filled = (row: Row): Row =>
  Object.fromEntries(Object.entries(row).filter(([, value]) => !isEmpty(value)))
