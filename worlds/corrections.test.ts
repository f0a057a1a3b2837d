import { expect } from 'vitest'
import { textOf } from '../src/backend/records'
import { changes, recordOf, textOn } from './records'
import { worlds } from './World'

// A user saves a record, gets no response or doesn't wait for it, types another text and saves again, until the form
// closes. The school must then have the latest text.
worlds(async (world) => {
  const { dice } = world
  const { name, button, service } = dice.pick(changes.filter(({ isDeletion }) => !isDeletion))
  const { sample, phone } = recordOf(world, service)
  const screen = await phone.open(name, sample)
  const { id } = screen.mainModel
  const field = textOn(screen)
  if (!field || !id) return
  const column = field.info.name
  for (let tries = 1; tries < 6; tries++) {
    world.isNetworkBad = tries < 3
    if (!phone.on(name)) {
      void phone.open(name, sample) // while the last save may still be pending
      await world.pass(1000)
    }
    const form = phone.on(name)!
    if (!form.isRecordRead) {
      await phone.leave()
      continue
    }
    const text = field.info.inputType ? String(tries) : `${textOf(sample[column])}${tries}`
    form.field(column).value = text
    const isImpatient = world.network.isBad && dice.chance(0.5)
    await world.until(phone.button(form, button)?.(), isImpatient ? 3000 : undefined)
    if (isImpatient) await phone.leave()
    if (isImpatient || phone.on(name)) continue // the form closes once the text is saved, often without a message
    await world.network.recover()
    await world.pass(60_000)
    expect(world.row(service, { id })[column], `${name}: stored when it closed`).toBe(text)
    return
  }
})
