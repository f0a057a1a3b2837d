import { expect, it, vi } from 'vitest'
import type { Query, Row } from '../../backend/records'
import type { Services } from '../../backend/services'
import type { BasePage } from '../../runtime/BasePage'
import { pickUsers } from '../../runtime/pickers'
import { NavParams, type ScreenClass } from '../../ui/Screen'
import { canSend, meetingApplyList } from './meetings'
import { MeetingRoomDetails } from './MeetingRoomDetails'
import { minutesPublishApplyAdd } from './minutes'
import { meetingroomApplyAdd, meetingroomApplyUpdate } from './reservations'

const [sent, unsent] = [
  { proc_state: '完成', send_status: '已发送' },
  { proc_state: '完成', send_status: '未发送' },
]

it.each<[boolean, string, Row, Row]>([
  [true, 'before the record has arrived', unsent, {}],
  [true, 'when nothing tells that it was sent', { proc_state: '完成' }, unsent],
  [true, 'when it was approved meanwhile', { proc_state: '领导审批' }, unsent],
  [false, 'once the record says that it was sent', unsent, sent],
  [false, 'while its opener still says so', sent, unsent],
  [false, 'before it is approved', { proc_state: '领导审批' }, { proc_state: '领导审批' }],
])('a meeting can be sent (%s) %s', (expected, _, opened, loaded) => {
  expect(canSend(opened, loaded)).toBe(expected)
})

/** Opens a screen at a school that keeps what it is asked. */
function open<Opened>(Screen: ScreenClass, params: Row, answer: Row = {}) {
  const asked: Query[] = []
  const opened: [string, Row][] = []
  const ask = async (query: Query) => (asked.push(query), answer)
  const nativeOpenPage = async (name: string, given: Row) => void opened.push([name, given])
  const app = {
    api: { select: ask, post: ask, presentToast() {}, confirm: async () => true, nativeOpenPage },
    users: { user: { user_number: 'T1', user_disp: '王' } },
    stage: {
      modal: async () => [
        { user_number: 'T1', user_disp: '王', query_str: '王 T1' },
        { user_number: 'T2', user_disp: '"李"', query_str: '李 T2' },
      ],
    },
  }
  const screen = new Screen(app as unknown as Services, new NavParams(params))
  screen.ionViewDidLoad()
  return { screen: screen as Opened, asked, opened }
}

it('meetings are found by the day on which they begin', async () => {
  const { screen, asked } = open<BasePage>(meetingApplyList, {})
  screen.fieldMap.begin_time!.value = '2019-05-10 16:42:00'
  await screen.onActionClick('reload')
  const value = ['2019-05-10 00:00:00', '2019-05-10 23:59:59']
  expect(asked.at(-1)!.condition).toEqual([{ colName: 'begin_time', ruleType: 'between', value }])
})

it('minutes carry those who came as the text that the server reads', async () => {
  const { screen, asked } = open<BasePage>(minutesPublishApplyAdd, {})
  const { real_list, real_count, addressee_outside, doc_flag, task_flag } = screen.fieldMap
  Object.assign(real_count!, { value: '2' })
  Object.assign(addressee_outside!, { value: '无' })
  for (const flag of [doc_flag, task_flag]) flag!.value = '否'
  await pickUsers(real_list!)
  await screen.onActionClick('apply')
  expect(asked.at(-1)!.data).toMatchObject({
    real_list:
      '{"data":[{"keyvalue":"T1","query_str":"王 T1","text":"王","type":"user"},' +
      '{"keyvalue":"T2","query_str":"李 T2","text":"\\"李\\"","type":"user"}]}',
  })
})

it('a reservation keeps the day as the room has it, from the slots to the application', async () => {
  const use_date = '2019-05-10 00:00:00'
  const room = { room_id: 'A1', room_name: '一号', '1130_1200': '0', '1400_1430': 0 }
  const slots = open<MeetingRoomDetails>(MeetingRoomDetails, { room_id: 'A1', use_date }, room)
  slots.screen.ionViewWillEnter()
  await Promise.resolve()
  slots.screen.selectone(8)
  slots.screen.selectone(7)
  await slots.screen.openPage()
  expect(slots.asked[0]!.condition![0]!.value).toBe('2019-05-10')
  const [[, params]] = slots.opened as [[string, Row]]
  expect(params).toMatchObject({ begin_time: '11:30', end_time: '14:30', use_date })

  const form = open<BasePage>(meetingroomApplyAdd, params)
  form.screen.fieldMap.apply_name!.value = '例会'
  await form.screen.onActionClick('apply')
  expect(form.asked.at(-1)!.data).toMatchObject({
    meeting_room_id: 'A1',
    use_date,
    begin_time_unit: '11:30',
    meeting_begin_time: '11:30',
    end_time_unit: '14:30',
    meeting_end_time: '14:30',
    room_reserve_user: 'T1',
  })

  room['1130_1200'] = '1'
  slots.screen.ionViewWillEnter()
  await vi.waitUntil(() => !slots.screen.taps.length) // what was booked meanwhile is no longer chosen
})

it('what a late answer says of a room no longer counts', async () => {
  const answers: ((room: Row) => void)[] = []
  const post = () => new Promise((resolve) => answers.push(resolve))
  const screen = new MeetingRoomDetails(
    { api: { post } } as unknown as Services,
    new NavParams({ room_id: 1, use_date: '2026-03-02' }),
  )
  screen.ionViewWillEnter()
  screen.ionViewWillEnter() // back from the form
  answers[1]!({ '800_830': '1' })
  answers[0]!({ '800_830': '0' })
  await vi.waitUntil(() => screen.status === 'list')
  expect(screen.free[0]).toBe(false)
})

it('a reservation that is edited is handed in again, with its new time in both places', async () => {
  const record = { id: 7, begin_time_unit: '14:00', meeting_begin_time: '14:00', end_time_unit: '15:30' }
  const process = { proc_instance_no: 'P1', biz_no: 'B1' }
  const { screen, asked } = open<BasePage>(meetingroomApplyUpdate, process, { data: [record] })
  screen.ionViewWillEnter()
  await vi.waitUntil(() => screen.mainModel.id)
  screen.fieldMap.begin_time_unit!.value = '10:30'
  await screen.onActionClick('updated')
  expect(asked.at(-1)).toMatchObject({
    proc_instance_no: 'P1',
    data: { biz_no: 'B1', begin_time_unit: '10:30', meeting_begin_time: '10:30', meeting_end_time: '15:30' },
  })
})
