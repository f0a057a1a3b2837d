import { afterEach, expect, it, vi } from 'vitest'
import { eq, type Row } from '../../backend/records'
import { pickUsers } from '../../runtime/pickers'
import { fakeApp, hold, rows, settled } from '../../testing/fakeApp'
import { canSend, meetingApplyAdd, meetingApplyDetail, meetingApplyList } from './meetings'
import { MeetingRoom } from './MeetingRoom'
import { MeetingRoomDetails } from './MeetingRoomDetails'
import { minutesPublishApplyAdd } from './minutes'
import { meetingroomApplyAdd, meetingroomApplyUpdate } from './reservations'

afterEach(() => void vi.useRealTimers())

const [sent, unsent] = [
  { proc_state: '完成', send_status: '已发送' },
  { proc_state: '完成', send_status: '未发送' },
]

it.each<[boolean, string, Row, Row]>([
  [true, 'before the record has arrived', unsent, {}],
  [true, 'if it is approved and not marked as sent', { proc_state: '完成' }, unsent],
  [true, 'when it was approved meanwhile', { proc_state: '领导审批' }, unsent],
  [false, 'once the record says that it was sent', unsent, sent],
  [false, 'if the row from the list says that it was sent', sent, unsent],
  [false, 'before it is approved', { proc_state: '领导审批' }, { proc_state: '领导审批' }],
])('a meeting can be announced (%s) %s', (expected, _, opened, loaded) => {
  expect(canSend(opened, loaded)).toBe(expected)
})

it.each([
  ['reports success if it was stored', '已发送', ['添加成功!']],
  ['reports the missing response if it was not stored', '未发送', ['没有收到答复，请稍候再试']],
])('after an announcement without a response, the app sends no second one and %s', async (_, now, told) => {
  const meeting = { id: 4, proc_state: '完成', send_status: '未发送' }
  const { open, asked, seen } = fakeApp({
    answer: ({ queryMethod }) => {
      if (queryMethod !== 'commonAdd') return rows(meeting)
      meeting.send_status = now
      return undefined
    },
  })
  await (await open(meetingApplyDetail, meeting)).onActionClick('send')
  expect(asked.filter(({ info_type }) => info_type === 'meeting')).toHaveLength(1)
  expect(seen.filter((text) => typeof text === 'string')).toEqual(['是否确认提交?', ...told])
})

it('a meeting that somebody else has announced meanwhile is not announced again', async () => {
  const meeting = { id: 4, ...unsent }
  const { open, asked, seen } = fakeApp({ answer: () => rows(meeting) })
  const screen = await open(meetingApplyDetail, { ...meeting })
  Object.assign(meeting, sent)
  await screen.onActionClick('send')
  expect(asked.filter(({ info_type }) => info_type === 'meeting')).toEqual([])
  expect(seen).toEqual(['会议通知已发送'])
})

it('meetings are found by the day on which they begin', async () => {
  const { open, asked } = fakeApp()
  const screen = await open(meetingApplyList)
  screen.field('begin_time').value = '2019-05-10 16:42:00'
  await screen.onActionClick('reload')
  const value = ['2019-05-10 00:00:00', '2019-05-10 23:59:59']
  expect(asked.at(-1)!.condition).toEqual([{ colName: 'begin_time', ruleType: 'between', value }])
})

it('meetings of a month are found by its first and its last day', async () => {
  const { open, asked } = fakeApp()
  const screen = await open(meetingApplyList)
  screen.field('begin_time').value = '2019-05-01 16:42:00'
  screen.field('end_time').value = '2019-05-31 16:42:00'
  await screen.onActionClick('reload')
  const value = ['2019-05-01 00:00:00', '2019-05-31 23:59:59']
  expect(asked.at(-1)!.condition).toEqual([
    { colName: 'begin_time', ruleType: 'between', value },
    { colName: 'end_time', ruleType: 'between', value },
  ])
})

it('the subject of a meeting can be edited on the add form', async () => {
  const screen = await fakeApp().open(meetingApplyAdd)
  expect(screen.field('title').isReadonly).toBe(false)
})

it('meeting minutes send the attendees in the format that the server expects', async () => {
  const came = [
    { user_number: 'T1', user_disp: '王', query_str: '王 T1' },
    { user_number: 'T2', user_disp: '"李"', query_str: '李 T2' },
  ]
  const { open, asked } = fakeApp({ replies: { modal: [came, undefined] } })
  const screen = await open(minutesPublishApplyAdd)
  Object.assign(screen.record, { real_count: '2', addressee_outside: '无', doc_flag: '否', task_flag: '否' })
  await pickUsers(screen.field('real_list'))
  await pickUsers(screen.field('real_list')) // opens the list again and changes nothing
  await screen.onActionClick('apply')
  expect(asked.at(-1)!.data).toMatchObject({
    real_list:
      '{"data":[{"keyvalue":"T1","query_str":"王 T1","text":"王","type":"user"},' +
      '{"keyvalue":"T2","query_str":"李 T2","text":"\\"李\\"","type":"user"}]}',
  })
})

it('a room without a name is not called "null"', async () => {
  const { open, seen } = fakeApp()
  await (await open(MeetingRoom)).alertMeetingRoomInfo({ room_name: null })
  expect(seen).toEqual(['会议室名称：'])
})

it.each([
  ['the new day', [], '2019-05-10'],
  ['the day that the user has chosen', ['pre'] as const, '2019-05-08'],
])('after the app has stayed open overnight, it shows the rooms of %s', async (_, steps, day) => {
  vi.useFakeTimers({ now: new Date(2019, 4, 9, 22), toFake: ['Date', 'setInterval'] })
  const { open, asked } = fakeApp({ answer: () => rows() })
  const screen = await open(MeetingRoom)
  for (const step of steps) screen.setSelectData(step)
  vi.setSystemTime(new Date(2019, 4, 10, 7))
  vi.advanceTimersByTime(2000)
  await settled()
  expect([screen.dateStarts, asked.at(-1)!.condition]).toEqual([day, [eq('use_date', day)]])
})

it.each([
  ['2019-05-09 00:00:00', '2019-05-10 00:00:00'],
  ['2019-05-08', '2019-05-08'],
  ['2019-05-11', '2019-05-11'],
])(
  'after the app has stayed open overnight, a room that was opened for %s is booked for %s',
  async (use_date, day) => {
    vi.useFakeTimers({ now: new Date(2019, 4, 9, 22), toFake: ['Date', 'setInterval'] })
    const { open, opened } = fakeApp({ answer: () => ({ '800_830': '0' }) })
    const screen = await open(MeetingRoomDetails, { room_id: 'A1', use_date })
    vi.setSystemTime(new Date(2019, 4, 10, 7))
    vi.advanceTimersByTime(2000)
    await settled()
    screen.selectone(0)
    await screen.openPage()
    expect(opened[0]![1]).toMatchObject({ use_date: day })
  },
)

it('a reservation sends the chosen times, and the date in the format in which the room has it', async () => {
  const use_date = '2019-05-10 00:00:00'
  const room: Row = { room_id: 'A1', room_name: '一号', '1130_1200': '0', '1400_1430': 0 }
  const { open, asked, opened } = fakeApp({ answer: () => room })
  const slots = await open(MeetingRoomDetails, { room_id: 'A1', use_date })
  slots.selectone(8)
  slots.selectone(7)
  await slots.openPage()
  expect(asked[0]!.condition![0]!.value).toBe('2019-05-10')
  const [, params] = opened[0]!
  expect(params).toMatchObject({ begin_time: '11:30', end_time: '14:30', use_date })

  const form = await open(meetingroomApplyAdd, params)
  form.field('apply_name').value = '例会'
  await form.onActionClick('apply')
  expect(asked.find(({ queryMethod }) => queryMethod === 'startProc')!.data).toMatchObject({
    meeting_room_id: 'A1',
    use_date,
    begin_time_unit: '11:30',
    meeting_begin_time: '11:30',
    end_time_unit: '14:30',
    meeting_end_time: '14:30',
    room_reserve_user: 'T1',
  })

  room['1130_1200'] = '1'
  slots.ionViewWillEnter()
  await settled()
  expect(slots.taps).toEqual([]) // a slot that is booked now is no longer chosen
})

it('a late response about a room does not overwrite a newer one', async () => {
  const { open, held } = fakeApp({ answer: () => hold })
  const screen = await open(MeetingRoomDetails, { room_id: 'A1', use_date: '2019-05-10' })
  screen.ionViewWillEnter() // back from the form
  await settled()
  await held[1]!.release({ '800_830': '1' })
  await held[0]!.release({ '800_830': '0' })
  expect([screen.room.isKnown, screen.free[0]]).toEqual([true, false])
})

it('the chosen slots stay if the room gets no response on return from the form', async () => {
  const answers = [{ room_id: 'A1', '800_830': '0' }]
  const { open } = fakeApp({ answer: () => answers.shift() })
  const screen = await open(MeetingRoomDetails, { room_id: 'A1', use_date: '2019-05-10' })
  screen.selectone(0)
  screen.ionViewWillEnter()
  await settled()
  expect(screen).toMatchObject({ taps: [0], room: { isStale: true, value: { room_id: 'A1' } } })
})

it('an edited reservation is submitted again, with the new time in both pairs of columns', async () => {
  const times = { begin_time_unit: '14:00', meeting_begin_time: '14:00', end_time_unit: '15:30' }
  const record = { id: 7, ...times, apply_name: '例会', apply_reason: '月底汇报' }
  const { open, asked } = fakeApp({ answer: () => rows(record) })
  const screen = await open(meetingroomApplyUpdate, { proc_instance_no: 'P1', biz_no: 'B1' })
  screen.field('begin_time_unit').value = '10:30'
  await screen.onActionClick('updated')
  expect(asked.at(-1)).toMatchObject({ proc_instance_no: 'P1' })
  expect(asked.at(-1)!.data).toEqual({
    biz_no: 'B1',
    apply_name: '例会',
    begin_time_unit: '10:30',
    meeting_begin_time: '10:30',
    end_time_unit: '15:30',
    meeting_end_time: '15:30',
  })
})
