// The rooms that are offered to a new student, and the state of their beds.
import { isEmpty, isSameText } from '../../backend/records'
import type { Student } from '../../backend/users'
import type { Dormitory, FreeBed } from './tables'

/**
 * The notebook entry for a choice of a bed. It is made before the bed is sent and removed after the fee is stored,
 * because either response can get lost.
 */
export const choice = 'choice of a bed'

export const free = 0
export const taken = 1
export const mine = 2
export type BedMark = typeof free | typeof taken | typeof mine

/** Returns at most two of the candidates, the best match first. Rooms that match equally keep their order. */
export function roomsOffered<Room extends Dormitory>(candidates: Room[], student: Student): Room[] {
  const fitting = [isOfClass, isOfClassBlend, isOfMajorAndYear, isOfMajorBlend].flatMap((fits) =>
    candidates.filter((room) => fits(room, student)),
  )
  return [...new Set(fitting)].slice(0, 2)
}

function isOfClass(room: Dormitory, student: Student) {
  return hasClassOf(room, student) && flag(room.is_class_blend) === 0
}

function isOfClassBlend(room: Dormitory, student: Student) {
  return hasClassOf(room, student) && blendsOnly(room, 'is_class_blend')
}

function isOfMajorAndYear(room: Dormitory, student: Student) {
  return (
    (isEmpty(room.class_id) || isEmpty(student.class_id)) &&
    !isEmpty(room.major_name) &&
    !isEmpty(student.major_name) &&
    String(room.major_name).includes(String(student.major_name)) &&
    isSameText(room.enrollment_year, student.enrollment_year)
  )
}

function isOfMajorBlend(room: Dormitory, student: Student) {
  return !isEmpty(room.class_id) && isEmpty(student.class_id) && blendsOnly(room, 'is_major_blend')
}

const hasClassOf = (room: Dormitory, student: Student) =>
  !isEmpty(room.class_id) && isSameText(room.class_id, student.class_id)

const blends = ['is_class_blend', 'is_major_blend', 'is_department_blend'] as const
type Blend = (typeof blends)[number]

const blendsOnly = (room: Dormitory, blend: Blend) =>
  blends.every((column) => flag(room[column]) === (column === blend ? 1 : 0))

/** The empty text counts as 0; a missing flag is neither 0 nor 1. */
const flag = (value: unknown) => Number(value ?? NaN)

/** Returns one mark for each bed, from bed 1 on. The server lists only the free beds. */
export function bedMarks(room: Dormitory, freeBeds: FreeBed[], ownBed?: unknown): BedMark[] {
  const length = Number((freeBeds[0] ?? room).house_num)
  return Array.from({ length }, (_, index) => {
    if (Number(ownBed) === index + 1) return mine
    return freeBeds.some(({ bed_num }) => Number(bed_num) === index + 1) ? free : taken
  })
}
