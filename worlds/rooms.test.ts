// A student applies for classrooms, books piano hours, and applies for those that have to be approved.
import { expect } from 'vitest'
import { day } from '../school/area'
import { PianoRoomApply } from '../src/screens/piano/PianoRoomApply'
import { PianoRoomOccupy } from '../src/screens/piano/PianoRoomOccupy'
import { PianoRoomOccupyDetails } from '../src/screens/piano/PianoRoomOccupyDetails'
import { PianoRoomOrder } from '../src/screens/piano/PianoRoomOrder'
import { ClassRoom } from '../src/screens/teaching/ClassRoom'
import { ClassRoomDetails } from '../src/screens/teaching/ClassRoomDetails'
import { isFree } from '../src/screens/teaching/sections'
import { means, reads } from './person'
import { having, worlds } from './World'

const [bookings, applications] = ['srv_tch_piano_reserve_time_unit_info', 'srv_tch_piano_room_apply'] as const

worlds(async (world) => {
  const { dice } = world
  const student = world.phone('S2002')
  const tomorrow = day(1)

  for (let errands = 2 + dice.upTo(3); errands > 0; errands--) {
    await dice.pick([takeClassroom, () => takePiano('B101', true), () => takePiano('B201', false)])()
    if (dice.chance(0.5)) await world.pass(dice.upTo(20 * 60_000))
  }

  async function takeClassroom() {
    const tch_space_no = dice.pick(['A101', 'A102'])
    let section: number | undefined // he stays with the first that he has chosen
    const it = () => ({ tch_space_no, jieci: String(section) })
    await means(student, {
      what: `a section in ${tch_space_no}`,
      async prepare() {
        if (!student.on('classroomTakeAdd')) {
          await student.leave()
          const screen = await student.open(ClassRoom)
          const room = screen.classRoomList.value?.find(({ classroom_no }) => classroom_no === tch_space_no)
          if (!room) return undefined
          await student.does(() => screen.detailshow(room))
          section ??= [1, 2, 3, 4, 5, 6, 7, 8, 9, 10, 11, 12].find((one) => isFree(room, one))!
          const details = student.on(ClassRoomDetails)!
          details.selectone(section)
          await student.does(() => details.openPage())
        }
        const form = student.on('classroomTakeAdd')
        if (form) form.field('apply_cause').value = '社团排练'
        return student.button(form, 'apply')
      },
      sees: async () =>
        (await reads(student, 'classroomTakeList', 'mine')).list!.rows.filter(having(it())).length,
      stored: () => world.rows('srv_tch_classroom_take_up_apply', { ...it(), create_user: 'S2002' }).length,
    })
  }

  /** Most hours are booked at once; those of some rooms have to be approved. */
  async function takePiano(room: string, isBookable: boolean) {
    const booked = { apply_person: 'S2002', use_date: tomorrow }
    const applied = { person_no: 'S2002', today: tomorrow }
    const taken = () => world.rows(bookings, booked).length + world.rows(applications, applied).length
    if (taken() === 3) return // more are not allowed on one day
    let hour: string | undefined // he stays with the first that he has chosen
    const it = () =>
      isBookable
        ? { ...booked, piano_no: room, time_unit: hour }
        : { ...applied, pianoroom_no: room, use_begin: hour?.split('-')[0] }
    const hub = async () => {
      await student.leave()
      return student.open(PianoRoomOrder)
    }
    await means(student, {
      what: `an hour in ${room}`,
      async prepare() {
        if (!student.on(PianoRoomApply)) {
          const start = await hub()
          await student.does(() => start.toTargetPage())
          const grid = student.on(PianoRoomOccupy)
          const row = grid?.grid.find(({ pianoNo }) => pianoNo === room)
          if (!row) return undefined
          await student.does(() => grid!.detailshow0(row, tomorrow))
          const details = student.on(PianoRoomOccupyDetails)
          const free = details?.units.value?.filter(({ user_state }) => user_state === '空闲') ?? []
          hour ??= free[taken()]?.time_unit // an hour that he has applied for still counts as free
          const chosen = free.find(({ time_unit }) => time_unit === hour)
          if (!chosen) return undefined
          details!.occupyPianoRoom(chosen)
          await student.does(() => details!.toNewPianoRoomApply())
        }
        const form = student.on(PianoRoomApply)
        if (!form || form.price.status === 'loading') return undefined
        return () => Object.assign(form, { useReason: '练琴' }).submit()
      },
      async sees() {
        const screen = await hub()
        screen.tab = isBookable ? 'bookings' : 'waiting'
        return screen.rows.filter(having(it())).length
      },
      stored: () => world.rows(isBookable ? bookings : applications, it()).length,
    })
    await hub() // which does what was left undone
    await world.pass(60_000)
    const records = world.rows('srv_tch_piano_room_use_record', applied)
    expect(records, 'records of the booked hours').toHaveLength(world.rows(bookings, booked).length)
  }
})
