// A student applies for a classroom, or a teacher for a meeting room. Another user may apply for the same hours.
import { expect } from 'vitest'
import { Refusal } from '../school/query'
import { askerAt } from '../school/testing'
import type { Row } from '../src/backend/records'
import { MeetingRoom } from '../src/screens/meetings/MeetingRoom'
import { MeetingRoomDetails } from '../src/screens/meetings/MeetingRoomDetails'
import { ClassRoom } from '../src/screens/teaching/ClassRoom'
import { ClassRoomDetails } from '../src/screens/teaching/ClassRoomDetails'
import { isFree, sections } from '../src/screens/teaching/sections'
import { means, reads } from './person'
import type { Phone } from './Phone'
import { having, worlds } from './World'

const kinds = [
  {
    who: 'S2002',
    process: 'tch-classroom-take-up-apply',
    list: 'classroomTakeList',
    form: 'classroomTakeAdd',
    typed: { apply_cause: '社团排练' },
    async choose(phone: Phone) {
      const screen = await phone.open(ClassRoom)
      const freeIn = (room: Row) => sections.filter((one) => isFree(room, one)).slice(0, 2)
      const room = screen.classRoomList.value?.find((one) => freeIn(one).length === 2)
      if (room) await phone.does(() => screen.detailshow(room))
      const details = phone.on(ClassRoomDetails)
      if (!details) return
      for (const section of freeIn(room!)) details.selectone(section)
      await phone.does(() => details.openPage())
    },
  },
  {
    who: 'T1003',
    process: 'oa-meeting-room-reserve-apply',
    list: 'meetingroomApplyList',
    form: 'meetingroomApplyAdd',
    typed: { apply_name: '备课' },
    async choose(phone: Phone) {
      const screen = await phone.open(MeetingRoom)
      const room = screen.meetingRoomList.rows[0]
      if (room) await phone.does(() => screen.openPage(room))
      const details = phone.on(MeetingRoomDetails)
      const first = details?.free.indexOf(true) ?? -1
      if (first < 0) return
      for (const slot of [first, first + 1]) details!.selectone(slot)
      await phone.does(() => details!.openPage())
    },
  },
]

worlds(async (world) => {
  const { dice, school } = world
  const { who, process, list, form, typed, choose } = dice.pick(kinds)
  const phone = world.phone(who)
  const serviceName = `srv_${process.replaceAll('-', '_')}`

  for (let errands = 1 + dice.upTo(2); errands > 0; errands--) {
    let hasRival = dice.chance(0.5)
    const shown: Row[] = []
    await means(phone, {
      what: 'a room',
      async prepare() {
        if (!phone.on(form)) {
          await phone.leave()
          await choose(phone)
        }
        const screen = phone.on(form)
        if (!screen) return undefined
        for (const [name, value] of Object.entries(typed)) screen.field(name).value = value
        const filled = screen.fields.filter(({ value }) => value !== undefined)
        const row = Object.fromEntries(filled.map(({ info, value }) => [info.name, value]))
        shown.push(row)
        if (hasRival) setTimeout(() => takeToo(row), dice.upTo(2000))
        hasRival = false
        return phone.button(screen, 'apply')
      },
      sees: async () => (await reads(phone, list, 'mine')).list!.rows.length,
      stored: () => world.rows(serviceName, { create_user: who }).length,
    })
    const booked = world.row(serviceName, { create_user: who })
    expect(
      shown.some((row) => having(row)(booked)),
      'the booking matches a form that the user has seen',
    ).toBe(true)
    if (dice.chance(0.5)) await world.pass(dice.upTo(20 * 60_000))
  }

  /** Lets another user send an identical application. */
  function takeToo(row: Row) {
    const ask = askerAt(school)
    try {
      ask('T1006', 'startProc', { serviceName, proc_name: `proc-${process}`, data: row })
    } catch (error) {
      if (!(error instanceof Refusal)) throw error
    }
  }
})
