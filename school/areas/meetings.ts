// Meeting rooms with their bookings, meetings and their minutes.
import { day, menu, numbered, Refusal, valueOf, type Area } from '../area'
import type { Row } from '../query'
import type { School } from '../school'
import { checkRight } from '../store'
import { deliver } from './notices'

const reserve = 'srv_oa_meeting_room_reserve_apply'
const meetings = 'srv_oa_meeting_meeting_apply'
const minutes = 'srv_oa_meeting_minutes_publish_apply'

const rooms = Object.entries({
  A301: '第一会议室',
  A302: '第二会议室',
  A501: '多功能厅',
  B102: '研讨室一',
  B103: '研讨室二',
  B401: '图书馆报告厅',
  C201: '教学楼A201',
  C202: '教学楼A202',
  C310: '教学楼B310',
  D105: '实训会议室',
  D206: '实训路演厅',
  E101: '学生活动中心',
}).map(([room_id, room_name], index) => ({ id: index + 1, room_id, room_name }))

const subjects = [
  '教学工作例会',
  '新生报到协调会',
  '校园网改造方案评审',
  '后勤服务满意度座谈',
  '实训设备采购论证',
  '期末考试考务培训',
  '辅导员月度交流',
  '消防安全演练部署',
  '专业建设研讨会',
  '毕业设计中期检查',
  '校企合作洽谈',
  '财务报销政策宣讲',
  '图书馆开放时间征求意见会',
  '学生社团负责人会议',
  '食堂菜品评议会',
  '师资培训启动会',
  '招生宣传准备会',
  '信息系统上线评审',
  '心理健康工作坊',
  '运动会筹备会',
  '教材选用审定会',
  '科研项目申报辅导',
  '学期工作总结会',
]

const times = [
  ['08:30', '10:00'],
  ['14:00', '15:30'],
  ['10:00', '11:30'],
  ['15:00', '17:00'],
  ['16:30', '18:00'],
]
const states = ['完成', '部门审核', '完成', '领导审批', '完成', '拒绝', '待提交']
const hosts = [
  ['T1001', '信息中心', '13800000001'],
  ['T1003', '教务处', '13800000003'],
  ['T1001', '信息中心', '13800000001'],
  ['T1006', '学生处', '13800000006'],
]

/** The half hours of a day. The columns of an occupancy row are named after them, such as "800_830". */
const halfHours: [begin: string, end: string][] = [8, 9, 10, 11, 14, 15, 16, 17].flatMap((hour) => [
  [`${hour}:00`, `${hour}:30`],
  [`${hour}:30`, `${hour + 1}:00`],
])

export default (): Area => ({
  tables: {
    srv_oa_meeting_meeting_room_use: ({ query, school }) => {
      const use_date = String(valueOf(query, 'use_date') ?? day(0))
      return rooms.map((room) => {
        const taken = halfHours.map(([begin, end]) => [
          `${begin}_${end}`.replaceAll(':', ''),
          isTaken(school, room.room_id, use_date, begin, end) ? '1' : '0',
        ])
        return { ...room, use_date, ...Object.fromEntries(taken) }
      })
    },

    [reserve]: {
      people: ['create_user'],
      rows: firstReservations(),
      add(row, { school, user }) {
        const room = rooms.find(({ room_id }) => room_id === row.meeting_room_id)
        if (!room || !row.use_date) throw new Refusal('请先选择会议室和时间段')
        checkTime(row, school)
        Object.assign(row, {
          apply_no: numbered('HYS', row.id),
          room_name: room.room_name,
          dept_name: user.dept_name,
          user_disp: school.account(row.room_reserve_user)?.user_disp ?? row.user_disp,
        })
      },
      update(row, changes, { school }) {
        checkTime({ ...row, ...changes }, school) // a returned reservation is no conflict for itself: it occupies no room
        const holder = school.account(changes.room_reserve_user)
        if (holder) changes.user_disp = holder.user_disp
      },
    },

    [meetings]: {
      rows: firstMeetings(),
      add(row, { school }) {
        Object.assign(row, {
          room_name: row.room_name || row.location,
          convener_name: school.account(row.convener)?.user_disp ?? '',
          recorder_name: school.account(row.recorder)?.user_disp ?? '',
          title: row.title || row.name,
          send_status: '未发送',
        })
      },
    },

    [minutes]: firstMinutes(),

    userMenuService: [
      menu('会议室预定', 'meetingroomApplyList', 'easel', { app_seq: 12, for: 'members' }),
      menu('会议管理', 'meetingApplyList', 'people', { app_seq: 13, for: 'staff' }),
      menu('会议纪要', 'minutesPublishApplyList', 'reader', { app_seq: 14, for: 'staff' }),
      menu('会议申请', 'meetingApplyAdd', 'megaphone', { for: 'staff' }),
      menu('新增会议纪要', 'minutesPublishApplyAdd', 'documentText', { for: 'staff' }),
    ],
  },

  services: {
    // The app sends the notice of a meeting as an "add" of that meeting.
    [meetings](ask) {
      const { query, data, school, user } = ask
      if (query.info_type !== 'meeting') return undefined
      checkRight(`${meetings}_add`, ask) // also if it came to the address for reads
      const meeting = school.store.rows(meetings).find(({ id }) => String(id) === String(data.id))
      if (meeting?.proc_state !== '完成') throw new Refusal('会议审批完成后才能发送')
      const { name, begin_time, location, addressee } = meeting
      const notice = {
        title: `会议通知：${String(name)}`,
        notice_content: `<p>${String(begin_time)} ${String(location ?? '')}</p>`,
        addressee,
        user_disp: user.user_disp,
        proc_state: '完成',
      }
      deliver(school.store.add('srv_oa_pubinfo_notice_send', notice, ask), school)
      meeting.send_status = '已发送'
      return { resultMessage: '会议通知已发送' }
    },
  },

  processes: {
    'proc-oa-meeting-room-reserve-apply': {
      title: '会议室预定',
      about: 'apply_name',
      reasons: { 待提交: '请写明参会人数', 拒绝: '这个时段要留给校领导办公会' },
    },
    'proc-oa-meeting-meeting-apply': {
      title: '会议申请',
      about: 'name',
      reasons: { 待提交: '请补充参会部门', 拒绝: '请在部门例会上讨论' },
    },
    'proc-oa-meeting-minutes-publish-apply': {
      title: '会议纪要',
      about: 'name',
      reasons: { 待提交: '请附上会议签到表' },
    },
  },
  rights: Object.fromEntries(
    [reserve, meetings, minutes].map((service) => [`${service}_add`, (user) => user.user_type === '1']),
  ),
})

function checkTime({ meeting_room_id, use_date, begin_time_unit, end_time_unit }: Row, school: School) {
  const [begin, end] = [String(begin_time_unit), String(end_time_unit)]
  if (begin >= end) throw new Refusal('结束时间必须晚于开始时间')
  if (isTaken(school, String(meeting_room_id), String(use_date), begin, end)) {
    throw new Refusal('该时间段已被预定，请重新选择')
  }
}

function isTaken(school: School, room_id: string, use_date: string, begin: string, end: string): boolean {
  const [from, to] = [begin.padStart(5, '0'), end.padStart(5, '0')]
  const isIn = (booked: Row) => String(booked.begin_time_unit) < to && String(booked.end_time_unit) > from
  return school.store.rows(reserve).some((booked) => {
    return (
      booked.meeting_room_id === room_id &&
      String(booked.use_date).slice(0, 10) === use_date.slice(0, 10) &&
      booked.proc_state !== '拒绝' &&
      booked.proc_state !== '待提交' &&
      isIn(booked)
    )
  })
}

const people = {
  T1001: '王老师',
  T1002: '李四',
  T1003: '刘芳',
  T1006: '周静',
  T1007: '吴强',
}

/** Returns several people as the value of one column, in the format of the app's picker. */
function list(...numbers: (keyof typeof people)[]): string {
  const data = numbers.map((number) => ({
    keyvalue: number,
    query_str: `${people[number]} ${number}`,
    text: people[number],
    type: 'user',
  }))
  return JSON.stringify({ data })
}

function firstReservations(): Row[] {
  return subjects.map((apply_name, index) => {
    const [begin, end] = times[index % times.length]!
    const [create_user, dept, telephone_no] = hosts[index % hosts.length]!
    const { room_id, room_name } = rooms[(index * 5 + Math.floor(index / rooms.length)) % rooms.length]!
    return {
      create_user,
      apply_no: numbered('HYS', index + 1),
      apply_name,
      apply_reason: apply_name,
      meeting_room_id: room_id,
      room_name,
      bespoke_dept: dept,
      dept_name: dept,
      use_date: day((index % 6) - 1),
      return_time: day((index % 6) - 1, end),
      participants_no: String(8 + ((index * 7) % 40)),
      begin_time_unit: begin,
      end_time_unit: end,
      meeting_begin_time: begin,
      meeting_end_time: end,
      room_reserve_user: create_user,
      telephone_no,
      aame_list: `${dept}全体，相关部门各一人`,
      provide_1: index % 2 ? '是' : '否',
      provide_2: index % 3 ? '否' : '是',
      provide_3: '是',
      provide_4: index % 4 ? '否' : '是',
      provide_5: '否',
      proc_state: states[index % states.length],
      create_time: day(-3 - index, '10:10'),
    }
  })
}

function firstMeetings(): Row[] {
  const usual = {
    location_type: '校内会议室',
    addressee: list('T1001', 'T1002', 'T1003'),
    copy_to: list('T1006'),
    reports_to: '',
    addressee_outside: '',
    convener: 'T1001',
    convener_name: '王老师',
    recorder: 'T1003',
    recorder_name: '刘芳',
    requirement: '请提前十分钟到场，手机静音',
    read_record: '是',
    receipt_record: '否',
    sys_notice: '是',
    sms_notice: '否',
    email_notice: '否',
    send_status: '未发送',
  }
  const planned: [string, string, string, number, string, Row?][] = [
    ['校园网改造启动会', 'A301', '完成', 2, '明确改造范围、停网时间和各部门联系人'],
    ['教学工作例会', 'A302', '完成', -3, '通报教学检查情况', { send_status: '已发送' }],
    ['迎新工作协调会', 'A501', '部门审核', 5, '落实报到点位与志愿者安排'],
    ['食堂招标评审会', 'D105', '领导审批', 7, '评审三家供应商方案'],
    [
      '校企合作签约仪式',
      '',
      '完成',
      -10,
      '与合作企业签署协议',
      {
        location_type: '其他地点',
        location: '科技园二号楼大厅',
        room_name: '科技园二号楼大厅',
        addressee_outside: '佳成科技 陈经理',
        send_status: '已发送',
      },
    ],
    ['周末团建讨论', 'E101', '拒绝', -6, '讨论团建地点'],
    [
      '机房搬迁协调会',
      'B102',
      '待提交',
      9,
      '确定搬迁时间：\n1. 停机<4小时\n2. 周末进行',
      { create_user: 'T1001' },
    ],
  ]
  return planned.map(([name, room, proc_state, offset, resume, more], index) => {
    const { room_name } = rooms.find(({ room_id }) => room_id === room) ?? {}
    return {
      ...usual,
      id: index + 1,
      create_user: index % 3 ? 'T1001' : 'T1003',
      number: numbered('HY', index + 1),
      name,
      title: `<p><b>${name}</b></p>`,
      location: room_name,
      room_name,
      meeting_room_id: room,
      begin_time: day(offset, '14:00'),
      end_time: day(offset, '15:30'),
      resume,
      send_to_count: String(6 + index * 4),
      proc_state,
      create_time: day(offset - 10, '11:00'),
      ...more,
    }
  })
}

function firstMinutes(): Row[] {
  const usual = { doc_flag: '否', task_flag: '是', real_list: list('T1001', 'T1002', 'T1003') }
  return [
    {
      ...usual,
      create_user: 'T1003',
      meeting_id: 2,
      name: '教学工作例会',
      real_count: '9',
      addressee_outside: '无',
      receipt_time: '吴强：外出培训',
      status: '发布',
      publish_time: day(-2, '09:00'),
      minutes: '<p>一、本月教学检查情况良好。</p><p>二、下周起开放晚自习教室。</p>',
      proc_state: '完成',
      create_time: day(-3, '17:00'),
    },
    {
      ...usual,
      create_user: 'T1001',
      meeting_id: 5,
      name: '校企合作签约仪式',
      real_count: '22',
      addressee_outside: '佳成科技 陈经理、林工',
      receipt_time: '',
      status: '草稿',
      publish_time: day(-8, '10:00'),
      minutes: '<p>双方签署三年合作协议，共建实训基地。</p>',
      proc_state: '部门审核',
      create_time: day(-9, '10:30'),
    },
    {
      ...usual,
      create_user: 'T1001',
      meeting_id: 1,
      name: '校园网改造启动会',
      real_count: '12',
      addressee_outside: '',
      receipt_time: '',
      status: '草稿',
      publish_time: day(-11, '16:00'),
      minutes: '<p>改造分三期进行，第一期停网不超过两小时。</p>',
      proc_state: '待提交',
      create_time: day(-12, '15:10'),
    },
  ]
}
