// Dormitory rooms, their free beds, and a new student's choice of one.
import { day, now, Refusal, valueOf, type Area, type Ask } from '../area'
import type { Row } from '../query'

/** `others` are the beds of students who have no account here. */
type Room = [house_id: string, gender: string, beds: number, others: number[], more: Row]

const rooms: Room[] = [
  ['1301', '男', 6, [2, 4, 6], { room_name: '1号楼301', house_state: '满' }],
  ['3205', '女', 6, [1, 3, 5], { room_name: '3号楼205', house_state: '满' }],
  ['1402', '男', 4, [1], { class_id: '01011' }],
  ['1403', '男', 6, [2, 3], { class_id: '01011', is_class_blend: 1, remark: '与软件技术2班合住' }],
  ['3401', '女', 6, [1, 4], { major_name: '会计、电子商务', remark: '与电子商务专业合住' }],
  ['3402', '女', 4, [2], { class_id: '02011' }],
  ['3403', '女', 4, [], { class_id: '03011' }],
]

const firstDay = '宿舍选择开始时间'
const fee = { fin_no: 'ZS1200', charge_amount: 1200 }

export default (): Area => ({
  tables: {
    srv_public_calendar_time_plan_setting: [
      { plan_type: firstDay, sch_year: '6', begin_time: day(-10, '09:00') },
    ],
    srv_stu_dormitory_info_basic: rooms.map(([house_id, distribution_sex, house_num, , more]) => ({
      house_id,
      room_name: house_id,
      building_name: `${house_id[0]}号`,
      building_layer: house_id[1],
      house_num,
      house_state: '空',
      dormitory_state: '是',
      distribution_sex,
      is_class_blend: 0,
      is_major_blend: 0,
      is_department_blend: 0,
      enrollment_year: day(0).slice(0, 4),
      fin_no: fee.fin_no,
      ...more,
    })),
    srv_stu_dormitory_bed_num: ({ school }) => freeBeds(school.store.rows('srv_stu_student_info_basic')),
  },
  services: {
    srv_stu_dormitory_info_basic_student: takeBed,
    srv_stu_dormitory_upd_payable: chargeRoom,
  },
})

function freeBeds(students: Row[]): Row[] {
  return rooms.flatMap(([house_id, , house_num, others]) => {
    const held = students
      .filter((one) => one.dormitory_id === house_id)
      .map((one) => Number(one.dormitory_bed_no))
    return Array.from({ length: house_num }, (_, index) => ({
      house_id,
      house_num,
      bed_num: index + 1,
    })).filter(({ bed_num }) => ![...others, ...held].includes(bed_num))
  })
}

function takeBed({ query, data, user, school: { store } }: Ask): Row {
  const students = store.rows('srv_stu_student_info_basic')
  const student = students.find(({ uid }) => uid === user.uid)
  if (!student || String(valueOf(query, 'uid')) !== user.uid) throw new Refusal('只能为本人选择床位')
  const { dormitory_id, dormitory_bed_no } = data
  const plans = store.rows('srv_public_calendar_time_plan_setting')
  const isEarly = plans.some((row) => row.plan_type === firstDay && String(row.begin_time) > now())
  if (isEarly) throw new Refusal('还没有到选择床位的时间')
  const own = [student.dormitory_id, Number(student.dormitory_bed_no)]
  if (own[0] && own.join() !== [dormitory_id, Number(dormitory_bed_no)].join())
    throw new Refusal('您已经选择过床位')
  // The student's own bed counts as free: the student may choose it again if the response got lost.
  const isFree = freeBeds(students.filter((other) => other !== student)).some(
    ({ house_id, bed_num }) => house_id === dormitory_id && bed_num === Number(dormitory_bed_no),
  )
  if (!isFree) throw new Refusal('该床位已被占用，请重新选择')
  const room = store.rows('srv_stu_dormitory_info_basic').find(({ house_id }) => house_id === dormitory_id)!
  if (!isOpenTo(student, room)) throw new Refusal('该宿舍不对您开放')
  Object.assign(student, { dormitory_id, dormitory_bed_no, room_name: room.room_name })
  return {}
}

/** Returns whether a room is for the student's class or, if one of them has no class, for the student's major and year. */
function isOpenTo({ gender, class_id, major_name, enrollment_year }: Row, room: Row): boolean {
  if (room.distribution_sex !== gender) return false
  if (room.class_id && class_id) return room.class_id === class_id
  const isOfMajor = String(room.major_name).includes(String(major_name))
  return !!room.is_major_blend || (isOfMajor && String(room.enrollment_year) === String(enrollment_year))
}

/** Replaces the student's "住宿费" with the fee of the room. The amount is the same, so a paid fee stays paid. */
function chargeRoom({ data, user, school: { store } }: Ask): Row {
  if (data.finNo !== fee.fin_no) throw new Refusal('收费项目不存在')
  const charges = store.rows('srv_fin_new_should_charge_amount')
  const charge = charges.find((row) => String(row.uid) === user.uid && row.fin_type === data.finType)
  if (!charge) throw new Refusal('没有找到该学生的住宿费')
  Object.assign(charge, fee)
  return {}
}
