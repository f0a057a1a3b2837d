// Classrooms, their occupancy, and the applications for them.
import { day, menu, Refusal, valueOf, type Area } from '../area'
import { matches, page, type Row } from '../query'
import type { School } from '../school'
import { approveSoon } from '../workflow'
import { dayName, lessonsOn, weekdayOf } from './timetables'

const applications = 'srv_tch_classroom_take_up_apply'
const sections = Array.from({ length: 12 }, (_, index) => index + 1)

type Building = [
  campus_no: string,
  campus_name: string,
  building_no: string,
  name: string,
  roomsByFloor: number[],
]

const buildings: Building[] = [
  ['C1', '本部校区', 'A', '第一教学楼', [8, 6, 4]],
  ['C1', '本部校区', 'B', '第二教学楼', [5, 5]],
  ['C1', '本部校区', 'S', '实训楼', [3]],
  ['C2', '东湖校区', 'Y', '艺术楼', [24, 2]],
]

const rooms = buildings.flatMap(([campus_no, campus_name, building_no, building_name, roomsByFloor]) =>
  roomsByFloor.flatMap((count, floor) =>
    Array.from({ length: count }, (_, index) => {
      const classroom_no = building_no + (100 * (floor + 1) + index + 1)
      const classroom_name = `${building_name}_${classroom_no === 'A108' ? '多媒体教室一' : classroom_no}`
      const building_layer = String(floor + 1)
      return {
        campus_no,
        campus_name,
        building_no,
        building_name,
        building_layer,
        classroom_no,
        classroom_name,
      }
    }),
  ),
)

export default (): Area => ({
  tables: {
    srv_tch_space_info: rooms.map((room) => ({ ...room })),

    [applications]: {
      people: ['apply_user'],
      rows: [
        application('T1001', 'A104', day(0), [5, 6, 7], '完成', '程序设计竞赛集训'),
        application('T1003', 'A105', day(1), [9, 10], '完成', '高等数学考前答疑'),
        application('S2001', 'A106', day(1), [1, 2], '拒绝', '社团排练'),
        application('T1006', 'Y201', day(2), [5, 6, 7, 8], '完成', '合唱团排练'),
      ],
      add(row, ask) {
        const room = rooms.find(({ classroom_no }) => classroom_no === row.tch_space_no)
        const date = withZeros(row.start_date)
        const wanted = sections.filter((section) => hasSection(row, section))
        if (!room || !date || !wanted.length) throw new Refusal('请先选择教室和节次')
        const taken = wanted.filter((section) => isTaken(ask.school, room.classroom_no, date, section))
        if (taken.length) throw new Refusal(`第${taken.join(',')}节已被占用，请重新选择`)
        const { building_no, classroom_no } = room
        Object.assign(row, { building_no, classroom_no, start_date: date, end_date: date })
        approveSoon(row.proc_instance_no, ask)
      },
    },

    userMenuService: [
      menu('教室查询', 'ClassRoom', 'business', { sys_name: 'TEACHING', app_seq: 401, for: 'members' }),
      menu('教室申请', 'classroomTakeList', 'create', { sys_name: 'TEACHING', app_seq: 402, for: 'members' }),
    ],
  },

  services: {
    // This can't be a view, because the rows of a view must match every condition. Here the request may say "2019-3-4",
    // but the row says "2019-03-04".
    srv_tch_classroom_take_up_info({ query, school }) {
      const date = withZeros(valueOf(query, 'date'))
      if (!date) throw new Refusal('请选择日期')
      const place = { condition: query.condition?.filter(({ colName }) => colName !== 'date') }
      const found = rooms.filter((room) => matches(room, place))
      return page(
        found.map((room) => occupancy(school, room, date)),
        query,
      )
    },
  },

  processes: {
    'proc-tch-classroom-take-up-apply': {
      title: '教室申请',
      steps: { 1: '教务处审核' },
      about: 'classroom_name',
      reasons: { 拒绝: '请改用学生活动中心' },
    },
  },
  rights: { [`${applications}_add`]: (user) => !String(user.user_number).startsWith('M') },
})

function occupancy(school: School, room: Row, date: string): Row {
  const states = sections.map((section) => [
    `j${section}`,
    isTaken(school, room.classroom_no, date, section) ? '占用' : '未占用',
  ])
  return { ...room, date, weeks: dayName(weekdayOf(date)), ...Object.fromEntries(states) }
}

function isTaken(school: School, classroom_no: unknown, date: string, section: number): boolean {
  return (
    lessonsOn(school, date).some(
      ({ room, first, last }) => room === classroom_no && first <= section && section <= last,
    ) ||
    school.store
      .rows(applications)
      .filter(
        (row) => row.tch_space_no === classroom_no && row.start_date === date && row.proc_state !== '拒绝',
      )
      .some((row) => hasSection(row, section))
  )
}

function hasSection({ section_no }: Row, section: number): boolean {
  return !!(Number(section_no) & (1 << (section - 1)))
}

/** Returns "2019-03-04" for "2019-3-4", and an empty string if the value is not a date. */
function withZeros(date: unknown): string {
  return /^\d{4}-\d\d?-\d\d?$/.test(String(date)) ? String(date).replace(/\b\d\b/g, '0$&') : ''
}

function application(
  user: string,
  number: string,
  date: string,
  chosen: number[],
  proc_state: string,
  apply_cause: string,
): Row {
  const room = rooms.find(({ classroom_no }) => classroom_no === number)!
  return {
    ...room,
    tch_space_no: number,
    tier: room.building_layer,
    start_date: date,
    end_date: date,
    day_of_week: dayName(weekdayOf(date)),
    jieci: chosen.join(','),
    section_no: chosen.reduce((mask, section) => mask + 2 ** (section - 1), 0),
    create_user: user,
    apply_user: user,
    apply_cause,
    proc_state,
    remark: proc_state === '拒绝' ? '请改用学生活动中心' : '',
    create_time: day(-chosen.length, '10:20'),
  }
}
