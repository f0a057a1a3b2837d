// New students choose their beds, which somebody else may have taken a moment before.
import { expect } from 'vitest'
import { newStudents } from '../school/areas/accounts'
import { free } from '../src/screens/welcome/beds'
import { SelectBedPage } from '../src/screens/welcome/SelectBedPage'
import { means } from './person'
import { worlds, type World } from './World'

const students = 'srv_stu_student_info_basic'

worlds(async (world) => {
  for (const user_number of newStudents) await chooseBed(world, user_number)
})

async function chooseBed(world: World, user_number: string) {
  const { dice } = world
  const phone = world.phone(user_number)
  const own = () => world.row(students, { user_number })
  const fee = () =>
    world.row('srv_fin_new_should_charge_amount', { uid: own().uid, fin_type: '住宿费' }).fin_no
  const feeBefore = fee()
  let hasRival = dice.chance(0.5)

  await means(phone, {
    what: 'a bed',
    async prepare() {
      const screen = phone.on(SelectBedPage) ?? (await phone.open(SelectBedPage))
      if (screen.lacksFee) return () => screen.postselect()
      const rooms = screen.rooms.value ?? []
      const place = rooms.findIndex(({ beds }) => beds.value?.includes(free))
      if (place < 0 || screen.isSelBed) return undefined
      const { house_id, beds } = rooms[place]!
      const bed = beds.value!.indexOf(free)
      screen.selectchange(true, bed, place)
      if (hasRival)
        Object.assign(world.row(students, { user_number: 'S2001' }), {
          dormitory_id: house_id,
          dormitory_bed_no: bed + 1,
        })
      hasRival = false
      return () => screen.postselect()
    },
    async sees() {
      const screen = await phone.open(SelectBedPage)
      return +(screen.isSelBed && !screen.lacksFee)
    },
    stored: () => +!!own().dormitory_id,
    isDone: (text) => text === '选择成功！',
  })
  const { dormitory_id, dormitory_bed_no } = own()
  expect(world.rows(students, { dormitory_id, dormitory_bed_no }), 'students with this bed').toHaveLength(1)
  expect(fee(), "the fee of the student's room").not.toBe(feeBefore)
}
