// Somebody corrects or deletes a record, on any screen that can do so. Of the rest nothing changes.
import { expect } from 'vitest'
import { isEmpty, textOf, type Row } from '../src/backend/records'
import type { Definition } from '../src/runtime'
import { isOpen } from './filling'
import { means } from './person'
import { screens } from './Phone'
import { worlds } from './World'

const changes = [...screens].flatMap(([name, screen]) => {
  const { actionInfos = {} } = 'definition' in screen ? (screen.definition as Definition) : {}
  return Object.entries(actionInfos).flatMap(([button, { place, executor }]) => {
    const [kind] = /update|delete/i.exec(executor?.queryMethod ?? '') ?? []
    const isOfScreen = place === 'button' || place === 'header'
    return kind && isOfScreen
      ? [{ name, button, service: executor!.service, isDeletion: kind === 'Delete' }]
      : []
  })
})

worlds(async (world) => {
  const { dice } = world
  const { name, button, service, isDeletion } = dice.pick(changes)
  const ownerOf = ({ create_user, merchant_no, merchant_uid, uid }: Row) => {
    const names = [create_user, merchant_no, merchant_uid, uid].filter(Boolean)
    return world
      .rows('userService')
      .find((user) => names.includes(user.user_number) || names.includes(user.uid))
  }
  const sample = world.rows(service).findLast(ownerOf) ?? world.row(service, {})
  const phone = world.phone(ownerOf(sample)?.user_number ?? 'T1002')
  const open = () => phone.open(name, sample)

  const screen = await open()
  const { id } = screen.mainModel
  const row = () => world.row(service, { id })
  const before = world.rows(service).map(filled)
  // What is missing comes first: without it nothing is stored.
  const field = screen.fields.find(
    (one) => isOpen(one) && /input|textarea/.test(one.info.editor) && (one.message || !one.info.inputType),
  )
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
