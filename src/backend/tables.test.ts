import { expect, it } from 'vitest'
import { fakeApp } from '../testing/fakeApp'
import { adding, asc, changing, eq, reading } from './records'

const room = 'srv_oa_meeting_meeting_room_use'

// The type check fails if a line after `@ts-expect-error` has no error.
it('a misspelt service or column does not compile', async () => {
  const { app, asked } = fakeApp()
  const typed = { room_id: 'A1', room_nmae: '一号' }
  const misspelt = [
    // @ts-expect-error: service
    reading('srv_oa_meeting_meeting_rom_use', []),
    // @ts-expect-error: condition
    reading(room, [eq('room_nmae', '一号')]),
    // @ts-expect-error: order
    reading(room, [], { order: [asc('room_nmae')] }),
    // @ts-expect-error: new row
    adding(room, [{ room_id: 'A1', room_nmae: '一号' }]),
    // @ts-expect-error: new row that was put together elsewhere
    adding(room, [typed]),
    // @ts-expect-error: changed column
    changing(room, [eq('room_id', 'A1')], typed),
  ]
  for (const query of misspelt) await app.api.post(query)
  const answer = await app.api.select(reading(room, [eq('room_id', 'A1')]))
  // @ts-expect-error: shown column
  expect(answer?.data?.map((row) => row.room_nmae)).toEqual([])
  expect(asked).toHaveLength(misspelt.length + 1)
})
