// Students and a teacher want the same hours in the piano rooms. For some rooms, students need an approval.
import { expect } from 'vitest'
import { day } from '../school/area'
import type { Row } from '../src/backend/records'
import type { Value } from '../src/backend/tables'
import { PianoRoomApply } from '../src/screens/piano/PianoRoomApply'
import { PianoRoomApproval } from '../src/screens/piano/PianoRoomApproval'
import { PianoRoomOccupy } from '../src/screens/piano/PianoRoomOccupy'
import { PianoRoomOccupyDetails } from '../src/screens/piano/PianoRoomOccupyDetails'
import { PianoRoomOrder } from '../src/screens/piano/PianoRoomOrder'
import { ToExamineDetails } from '../src/screens/piano/ToExamineDetails'
import { means } from './person'
import type { Phone } from './Phone'
import { having, worlds } from './World'

const units = 'srv_tch_piano_reserve_time_unit_info'
const applications = 'srv_tch_piano_room_apply'
const records = 'srv_tch_piano_room_use_record'

worlds(async (world) => {
  const { dice } = world
  const [teacher, ...students] = ['T1003', 'S2002', 'S2004'].map((number) => world.phone(number))
  const approver = world.phone('T1002')
  const tomorrow = day(1)

  for (const student of students) await take(student, 'B201')
  if (dice.chance(0.3)) await take(teacher!, 'B201')
  await take(dice.pick(students), 'B101')
  for (const application of await waiting()) await decide(application)

  await hub(approver) // opening it completes bookings that a lost response has interrupted
  await world.pass(60_000)
  for (const unit of world.rows(units, { use_date: tomorrow })) {
    const [use_begin] = unit.time_unit.split('-')
    const hour = { pianoroom_no: unit.piano_no, today: tomorrow, use_begin }
    const isBooked = unit.user_state === '已预订'
    expect(world.rows(records, hour)).toMatchObject(isBooked ? [{ person_no: unit.apply_person }] : [])
  }

  async function take(phone: Phone, piano_no: string) {
    const { user_number, user_type } = phone.user
    const isBooked = piano_no === 'B101' || user_type === '1'
    const stored = () =>
      isBooked
        ? world.rows(units, { piano_no, use_date: tomorrow, apply_person: user_number })
        : world.rows(applications, { pianoroom_no: piano_no, today: tomorrow, person_no: user_number })
    let time_unit: Value // chosen at the first try and kept
    await means(phone, {
      what: `an hour in ${piano_no}`,
      async prepare() {
        if (!phone.on(PianoRoomApply)) {
          const start = await hub(phone)
          await phone.does(() => start.toTargetPage())
          const grid = phone.on(PianoRoomOccupy)
          const room = grid?.grid.find(({ pianoNo }) => pianoNo === piano_no)
          if (!room) return undefined
          await phone.does(() => grid!.detailshow0(room, tomorrow))
          const details = phone.on(PianoRoomOccupyDetails)
          const free = details?.units.value?.filter(({ user_state }) => user_state === '空闲') ?? []
          time_unit ??= free[0]?.time_unit
          const chosen = free.find(having({ time_unit }))
          if (!chosen) return undefined
          details!.occupyPianoRoom(chosen)
          await phone.does(() => details!.toNewPianoRoomApply())
        }
        const form = phone.on(PianoRoomApply)
        if (!form || form.price.status === 'loading') return undefined
        return () => Object.assign(form, { useReason: '练琴' }).submit()
      },
      async sees() {
        const screen = await hub(phone)
        screen.tab = isBooked ? 'bookings' : 'waiting'
        return screen.rows.filter(having(isBooked ? { piano_no } : { pianoroom_no: piano_no })).length
      },
      stored: () => stored().length,
    })
  }

  /** Returns the first application for each hour. Its approval rejects the others. */
  async function waiting(): Promise<Row[]> {
    const screen = await hub(approver)
    screen.tab = 'waiting'
    const rows = screen.rows.filter(having({ today: tomorrow }))
    return rows.filter(({ use_begin }, index) => rows.findIndex(having({ use_begin })) === index)
  }

  async function decide({ proc_instance_no, use_begin, person_no }: Row) {
    const it = { proc_instance_no }
    await means(approver, {
      what: `${person_no} gets the hour from ${use_begin}`,
      async prepare() {
        if (!approver.on(ToExamineDetails)) {
          const screen = await hub(approver)
          screen.tab = 'waiting'
          const row = screen.rows.find(having(it))
          if (row) await approver.does(() => screen.detailshow1(row))
        }
        const details = approver.on(ToExamineDetails)
        if (details?.canApprove && !approver.on(PianoRoomApproval))
          await approver.does(() => details.detailshow2())
        const form = approver.on(PianoRoomApproval)
        return form && (() => Object.assign(form, { proc_result: 'pass' }).publicCall())
      },
      async sees() {
        const screen = await hub(approver)
        screen.tab = 'decided'
        return screen.rows.filter(having(it)).length
      },
      stored: () => world.rows(applications, { ...it, proc_state: '完成' }).length,
    })
    await hub(approver)
    await world.pass(60_000)
    const ofHour = world.rows(applications, { today: tomorrow, use_begin })
    expect(ofHour.filter(having({ proc_state: '完成' }))).toHaveLength(1)
    expect(ofHour.filter(having({ proc_state: '拒绝' }))).toHaveLength(ofHour.length - 1)
  }
})

async function hub(phone: Phone): Promise<PianoRoomOrder> {
  await phone.leave()
  return phone.open(PianoRoomOrder)
}
