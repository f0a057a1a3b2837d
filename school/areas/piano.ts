// Piano rooms: their hours, the applications for them, and the door locks.
import { randomInt } from 'node:crypto'
import { day, menu, Refusal, valueOf, type Area, type Ask } from '../area'
import { isStudent, namedIn } from '../owners'
import { matches, page, type Row } from '../query'
import type { School } from '../school'

const units = 'srv_tch_piano_reserve_time_unit_info'
const applications = 'srv_tch_piano_room_apply'

const rooms = [
  ['A101', '艺术', 1, '是'],
  ['A102', '艺术', 1, '否'],
  ['A201', '艺术', 2, '是'],
  ['A301', '艺术', 3, '否'],
  ['B101', '音乐', 1, '否'],
  ['B201', '音乐', 2, '是'],
].map(([piano_no, build_name, tier, is_pro], index) => ({
  piano_no,
  piano_name: `琴房${piano_no}`,
  build_name,
  tier,
  is_pro,
  lock_phy_addr: `00A${index + 1}`,
  concentrator_phy_addr: build_name === '艺术' ? 'C001' : 'C002',
}))

export default (): Area => ({
  tables: {
    srv_tch_piano_room_info_basic: rooms.map((room) => ({ ...room })),
    [units]: {
      rows: firstUnits(),
      secret: { room_code: namedIn('apply_person') },
      update: bookHour,
    },
    // There are hundreds of rows, so only those that can match are joined.
    [`${units}_detail`]: ({ query, school, user }) => {
      const ofUnit = query.condition?.filter(({ colName }) =>
        /^(use_date|piano_no|apply_person)$/.test(colName),
      )
      const found = school.store.rows(units).filter((unit) => matches(unit, { condition: ofUnit }))
      return found.map((unit) => detailOf(unit, school, user))
    },
    [`${units}_detail_group`]: roomDays,
    [`${units}_order_time`]: (ask) => counted(ask, units, 'order_time'),

    [applications]: {
      rows: [
        application('S2001', 'A201', 2, 15, '琴房管理员审批', '准备迎新晚会的伴奏'),
        application('S2004', 'A101', 0, 21, '完成', '考级曲目练习'),
        application('S2002', 'A101', 0, 21, '拒绝', '视唱练耳'),
      ],
      add({ person_no }, { user }) {
        if (person_no !== user.user_number) throw new Refusal('只能为本人申请')
      },
    },
    [`${applications}_money`]: ({ school }) =>
      school.store.rows(applications).map((row) => ({
        ...row,
        piano_name: roomOf(row.pianoroom_no)?.piano_name,
        ...personOf(row.person_no, school),
      })),
    [`${applications}_time`]: (ask) => counted(ask, applications, 'apply_time'),

    srv_tch_piano_room_use_record: {
      rows: [application('S2004', 'A101', 0, 21, '完成', '考级曲目练习')].map(
        ({ proc_state: _, ...use }) => ({ ...use, payment_state: '未支付' }),
      ),
      check({ pianoroom_no, person_no, today, use_begin, use_end }, { school, user }) {
        const hour = { piano_no: pianoroom_no, use_date: today, time_unit: `${use_begin}-${use_end}` }
        const unit = school.store.rows(units).find((row) => isSameHour(row, hour))
        if (unit?.apply_person !== person_no || !(person_no === user.user_number || isManager(user, school)))
          throw new Refusal('没有该时段的预定')
      },
      add: (use) => void (use.payment_state = '未支付'),
    },
    srv_tch_piano_room_price_set: [
      { pianoroom_no: 'A101', use_begin: '19:00', use_end: '20:00', price: 12.5 },
    ],
    sy_sys_proc_role_user: [{ user_number: 'T1002', proc_no: '201807040001', step_no: '1' }],
    srv_stu_student_class: ({ school }) =>
      school.store
        .rows('srv_stu_student_info_basic')
        .map(({ uid, dept_name, class_name }) => ({ uid, dept_name, class_name })),

    userMenuService: (['staff', 'students'] as const).map((group) =>
      menu('琴房预定', 'PianoRoomOrder', 'musicalNotes', { sys_name: 'TEACHING', app_seq: 420, for: group }),
    ),
  },

  services: {
    [units](ask) {
      const { query, school } = ask
      const isMatched = school.store.visible(units, ask).some((unit) => matches(unit, query))
      if (query.data && !isMatched) throw new Refusal('该时段已被预定')
      return undefined
    },

    // As text, "10:00-11:00" would come before "8:00-9:00".
    [`${units}_detail`](ask) {
      const order = ask.query.order?.map((key) =>
        key.colName === 'time_unit' ? { ...key, colName: 'hour' } : key,
      )
      return page(ask.school.store.read(ask), { ...ask.query, order })
    },

    srv_compute_lock_password({ query, school, user }) {
      const asked = {
        piano_no: 'pianoNo',
        use_date: 'decodeDate',
        time_unit: 'timeUnit',
        apply_person: 'userNumner',
      }
      const unit = school.store
        .rows(units)
        .find((row) => Object.entries(asked).every(([column, name]) => row[column] === valueOf(query, name)))
      if (!unit || unit.apply_person !== user.user_number) throw new Refusal('没有该时段的预定')
      unit.room_code ??= String(randomInt(100_000, 1_000_000))
      return { data: [] }
    },
  },

  processes: {
    'proc-tch-piano-room-apply': {
      title: '琴房申请',
      steps: { 1: '琴房管理员审批' },
      about: 'apply_reason',
      reasons: { 拒绝: '这间琴房当晚要调音，请换一间' },
    },
  },
})

const isSameHour = (unit: Row, hour: Row) =>
  ['piano_no', 'use_date', 'time_unit'].every((column) => unit[column] === hour[column])

/** Returns whether the user approves the applications for piano rooms. */
const isManager = ({ user_number }: Row, { store }: School) =>
  store.rows('sy_sys_proc_role_user').some((row) => row.user_number === user_number)

/**
 * Runs when a user books a free hour. The approver of an application books it for the applicant. Students need such an
 * application for the rooms with a professional piano.
 */
function bookHour(unit: Row, changes: Row, { school, user }: Ask) {
  const { user_state, apply_person } = changes
  if (unit.user_state !== '空闲' || user_state !== '已预订') throw new Refusal('该时段已被预定')
  const isApproved = school.store
    .rows(applications)
    .filter(({ person_no, proc_state }) => person_no === apply_person && proc_state === '完成')
    .some((row) => {
      const time_unit = `${row.use_begin}-${row.use_end}`
      return isSameHour(unit, { piano_no: row.pianoroom_no, use_date: row.today, time_unit })
    })
  const isForSelf = apply_person === user.user_number
  const needsApproval = isStudent(user) && roomOf(unit.piano_no)?.is_pro === '是'
  if (isForSelf ? needsApproval && !isApproved : !(isApproved && isManager(user, school)))
    throw new Refusal('只能为本人预定，专业琴房须先申请')
  const isHeld = (other: Row) =>
    other.apply_person === apply_person && other.use_date === unit.use_date && other.user_state !== '空闲'
  if (school.store.rows(units).filter(isHeld).length >= 3) throw new Refusal('每人每天最多预定3小时')
}

const roomOf = (piano_no: unknown) => rooms.find((room) => room.piano_no === piano_no)

function personOf(user_number: unknown, school: School): Row {
  const { real_name, user_type, dept_name } = school.account(user_number) ?? {}
  const student = school.store
    .rows('srv_stu_student_info_basic')
    .find((row) => row.user_number === user_number)
  return { real_name, user_code: user_number, user_type, dept_name, class_name: student?.class_name }
}

function detailOf(unit: Row, school: School, reader: Row): Row {
  const use = school.store
    .rows('srv_tch_piano_room_use_record')
    .find(
      (row) =>
        row.pianoroom_no === unit.piano_no &&
        row.today === unit.use_date &&
        `${row.use_begin}-${row.use_end}` === unit.time_unit,
    )
  return {
    ...roomOf(unit.piano_no),
    ...unit,
    ...(unit.apply_person ? personOf(unit.apply_person, school) : {}),
    apply_reason: use?.apply_reason,
    room_code: unit.apply_person === reader.user_number ? unit.room_code : null,
  }
}

function roomDays({ school }: Ask): Row[] {
  const days = new Map<string, Row>()
  for (const { piano_no, use_date, user_state } of school.store.rows(units)) {
    const key = `${piano_no} ${use_date}`
    const roomDay = days.get(key) ?? { ...roomOf(piano_no), use_date, o_state: '已占用' }
    days.set(key, user_state === '空闲' ? { ...roomDay, o_state: '空闲' } : roomDay)
  }
  return [...days.values()]
}

/** Returns one row with the number of matching hours, or no row if there are none. */
function counted(ask: Ask, table: string, column: string): Row[] {
  const { query, school } = ask
  const found = school.store.visible(table, ask).filter((row) => matches(row, query))
  const asked = Object.fromEntries((query.condition ?? []).map(({ colName, value }) => [colName, value]))
  return found.length ? [{ ...asked, [column]: found.length }] : []
}

function firstUnits(): Row[] {
  return rooms.flatMap(({ piano_no }) =>
    [-1, 0, 1, 2, 3].flatMap((offset) =>
      Array.from({ length: 14 }, (_, index) => index + 8).map((hour) => ({
        piano_no,
        use_date: day(offset),
        hour,
        time_unit: `${hour}:00-${hour + 1}:00`,
        ...firstState(piano_no, offset, hour),
      })),
    ),
  )
}

function firstState(room: unknown, offset: number, hour: number): Row {
  if (room === 'A101' && offset === 0 && hour === 21) return { user_state: '已预订', apply_person: 'S2004' }
  if (room === 'B101' && offset === 2) return { user_state: '已占用', apply_person: null }
  return { user_state: room === 'A101' && hour === 12 ? '维护' : '空闲', apply_person: null }
}

function application(
  person_no: string,
  pianoroom_no: string,
  offset: number,
  hour: number,
  proc_state: string,
  apply_reason: string,
): Row {
  return {
    create_user: person_no,
    person_no,
    pianoroom_no,
    today: day(offset),
    use_begin: `${hour}:00`,
    use_end: `${hour + 1}:00`,
    apply_reason,
    consumption_amount: '0.00',
    proc_state,
    create_time: day(-1, '10:20'),
  }
}
