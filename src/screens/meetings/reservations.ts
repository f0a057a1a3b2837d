import { twoDigits } from '../../backend/times'
import {
  after,
  allOf,
  date,
  datetime,
  hidden,
  input,
  named,
  processAdd,
  processAndRecord,
  processDetail,
  processList,
  processUpdate,
  readonly,
  select,
  text,
  textarea,
  unsent,
  user,
  yesOrNo,
  type Scope,
} from '../../runtime'

// Reservations of meeting rooms. Room, day and time are chosen on the screens MeetingRoom and MeetingRoomDetails.

/** Fourteen times, an hour apart: "08:30" to "21:30". */
const from = (hour: number, minutes: string) =>
  Array.from({ length: 14 }, (_, index) => `${twoDigits(hour + index)}:${minutes}`)

const time = {
  use_date: date('使用日期'),
  begin_time_unit: select('时间段起', [...from(8, '00'), ...from(8, '30')]),
  end_time_unit: select('时间段止', [...from(9, '00'), ...from(8, '30')]),
}
const meeting = {
  participants_no: input('参会人数', undefined, { inputType: 'number' }),
  apply_name: input('会议主题', { required: true, maxlength: 50 }),
  aame_list: textarea('拟出席会议人员名单'),
  provide_1: yesOrNo('购买矿泉水'),
  provide_2: yesOrNo('提供手提电脑'),
  return_time: datetime('归还时间'),
  provide_3: yesOrNo('提供投影仪'),
  provide_4: yesOrNo('提供音响'),
  provide_5: yesOrNo('提供嘉宾牌架'),
}

/** The filters of the list and the fields of the detail, in this order. */
const reservation = {
  ...time,
  room_name: input('会议室名称'),
  bespoke_dept: input('预约部门'),
  dept_name: input('预约部门'),
  ...meeting,
}

const columns = {
  apply_no: input('申请编号'),
  meeting_room_id: text('会议室名称'),
  ...reservation,
  room_reserve_user: user('预定人', { rules: { required: true } }),
  user_disp: text('预定人'),
  telephone_no: input('联系电话', undefined, { inputType: 'tel' }),
  apply_reason: textarea('申请事由'),
  proc_state: input('审核状态'),
  create_user: text('创建人'),
  create_time: input('创建时间'),
}

const family = {
  service: 'srv_oa_meeting_room_reserve_apply',
  columns,
  process: 'proc-oa-meeting-room-reserve-apply',
}

/** Returns the second copy of the times: a reservation stores them in two pairs of columns. */
const keptTwice = ({ record }: Scope<keyof typeof columns>) => ({
  meeting_begin_time: record.begin_time_unit,
  meeting_end_time: record.end_time_unit,
})

export const meetingroomApplyList = processList({
  ...family,
  title: '会议室预定',
  add: 'MeetingRoom',
  detail: 'meetingroomApplyDetail',
  filters: [...allOf(reservation), 'room_reserve_user', 'proc_state', 'create_time'],
  card: {
    head: 'room_name',
    // Only a web form asks for a reason. This app stores the subject in its place.
    lines: [({ apply_name, apply_reason }) => [...new Set([apply_name, apply_reason])].join(' ')],
    foot: [after('申请人: ', 'create_user'), after('申请时间: ', 'create_time')],
  },
})

export const meetingroomApplyAdd = processAdd({
  ...family,
  title: '会议室预定新增',
  fields: [
    'apply_name',
    ['meeting_room_id', { display: ({ params, value }) => params.room_name || value }],
    'bespoke_dept',
    ['use_date', readonly],
    'participants_no',
    ['begin_time_unit', readonly],
    ['end_time_unit', readonly],
    'room_reserve_user',
    'telephone_no',
    'aame_list',
    'provide_1',
    'provide_2',
    'provide_3',
    'provide_4',
    'provide_5',
  ],
  actions: {
    apply: {
      // Other programs show the reason on their cards, so the subject is stored there too.
      executor: { values: (scope) => ({ ...keptTwice(scope), apply_reason: scope.record.apply_name }) },
    },
  },
  prefill: {
    meeting_room_id: ({ params }) => params.room_id,
    use_date: ({ params }) => params.use_date,
    begin_time_unit: ({ params }) => params.begin_time,
    end_time_unit: ({ params }) => params.end_time,
    room_reserve_user: ({ user }) => user,
    bespoke_dept: ({ user }) => user.dept_name,
    telephone_no: ({ user }) => user.mobile,
  },
})

export const meetingroomApplyDetail = processDetail({
  ...family,
  title: '会议室预定详情',
  update: 'meetingroomApplyUpdate',
  fields: ['apply_no', ...allOf(reservation), 'user_disp', 'telephone_no', 'proc_state', 'create_time'],
  approval: processAndRecord,
})

export const meetingroomApplyUpdate = processUpdate({
  ...family,
  title: '会议室预定编辑',
  fields: [
    ['apply_no', readonly],
    ...allOf(time),
    ['room_name', readonly], // another name would not change the room
    'bespoke_dept',
    ['dept_name', readonly],
    ...allOf(meeting),
    ['room_reserve_user', named('user_disp')],
    ['user_disp', hidden, unsent], // only the number is stored; the server adds the name
    'telephone_no',
    ['create_time', readonly],
  ],
  actions: { updated: { executor: { values: keptTwice } } },
})
