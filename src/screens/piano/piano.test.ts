import { afterEach, expect, it, vi } from 'vitest'
import type { Response, Row } from '../../backend/records'
import { noAnswerToWrite } from '../../backend/writes'
import { fakeApp, refusal, rows, settled } from '../../testing/fakeApp'
import { isExpired, isPast, marked, searchTimeOf, windowOf } from './clock'
import { HasOrderPianoDetails } from './HasOrderPianoDetails'
import { PassedHour } from './PassedHour'
import { PianoRoomApply } from './PianoRoomApply'
import { PianoRoomApproval } from './PianoRoomApproval'
import { PianoRoomOccupy } from './PianoRoomOccupy'
import { PianoRoomOccupyDetails } from './PianoRoomOccupyDetails'
import { PianoRoomOrder } from './PianoRoomOrder'
import { ToExamineDetails } from './ToExamineDetails'

afterEach(() => void vi.useRealTimers())

const unit = { id: 5, piano_no: 'A101', use_date: '2024-03-05', time_unit: '8:00-9:00', user_state: '已预订' }
const userInfoObj = { userType: '1', userNumber: 'T1' }
const hour = { today: '2024-03-05', pianoroom_no: 'A101', use_begin: '8:00', use_end: '9:00' }

it.each([
  ['07:59', '已预订', false],
  ['08:00', '已占用', false],
  ['08:59', '已占用', false],
  ['09:00', '已占用', true],
])('at %s a booking of 8:00-9:00 shows as %s; over: %s', (time, state, isOver) => {
  const now = new Date(`2024-03-05T${time}`)
  expect(marked(unit, unit.use_date, now).user_state).toBe(state)
  expect([isPast(unit, unit.use_date, now), isExpired(unit, now)]).toEqual([isOver, isOver])
})

it('before 08:00 in China the window begins yesterday, and the search today', () => {
  const now = new Date('2024-03-05T07:30+08:00')
  expect(windowOf(now)).toEqual(['2024-03-04', '2024-03-05', '2024-03-06', '2024-03-07'])
  expect(searchTimeOf(now)).toMatch(/^2024-03-05/)
})

it.each([
  [rows(), 2, '预定琴房成功'],
  [refusal('该时段已被预定'), 1, '该时段已被预定'],
  [undefined, 1, noAnswerToWrite],
])('two taps book once, and only a booked hour gets a use record (%#)', async (reply, writes, toast) => {
  const { open, asked, seen } = fakeApp({ answer: (query) => (query.data ? reply : rows()) })
  const screen = await open(PianoRoomApply, { pianoArg: unit, userInfoObj })
  await Promise.all([screen.submit(), screen.submit()])
  await settled()
  expect(asked.filter(({ data }) => data)).toHaveLength(writes)
  expect(seen).toEqual(['closed', toast, 'read again'])
})

it.each([
  ['T1', '123456'],
  ['S2', ''],
])('T1 reads of the hour of %s the password "%s"', async (apply_person, password) => {
  const { open } = fakeApp({ answer: () => rows({ room_code: '123456' }) })
  const screen = await open(HasOrderPianoDetails, { pianoArg: { ...unit, apply_person } })
  expect(screen.password.value).toBe(password)
})

it('adds hours that arrive as texts, and refuses only the fourth', async () => {
  const hours = { order_time: '1', apply_time: '1' }
  const { open, toasts } = fakeApp({ answer: () => rows(hours) })
  const screen = await open(PianoRoomOccupyDetails, { use_date: unit.use_date, userInfoObj })
  await screen.toNewPianoRoomApply()
  hours.apply_time = '2'
  await screen.toNewPianoRoomApply()
  expect(toasts).toEqual(['请选择空闲琴房', '预定和申请总时长不能超过3小时！'])
})

it('a pass is carried out although the approver has left', async () => {
  vi.useFakeTimers()
  const { open, asked } = fakeApp({
    answer: () => rows({ proc_instance_no: 'P1' }, { proc_instance_no: 'P2' }, { proc_instance_no: null }),
  })
  const screen = await open(PianoRoomApproval, {
    proc_instance_no: 'P1',
    applyData: { ...hour, person_no: 'S1' },
  })
  screen.proc_result = 'pass'
  void screen.publicCall()
  screen.end()
  await settled()
  await vi.advanceTimersByTimeAsync(1000)
  await settled()
  expect(asked.filter(({ queryMethod }) => queryMethod === 'approval')).toMatchObject([
    { proc_instance_no: 'P1', data: { proc_result: 'pass' } },
    { proc_instance_no: 'P2', data: { proc_result: 'reject' } },
  ])
  expect(asked.flatMap(({ data }) => (Array.isArray(data) ? data : []))).toMatchObject([
    { user_state: '已预订', apply_person: 'S1' },
    { person_no: 'S1', payment_state: '未支付' },
  ])
})

it.each([
  ['its id', { pianoArg: { ...unit, id: null }, userInfoObj }, '禁止无条件修改操作！'],
  ['a user', { pianoArg: unit }, '用户信息异常,请稍候再试!'],
])('books no hour without %s', async (_, params, toast) => {
  const { open, asked, toasts } = fakeApp()
  await (await open(PianoRoomApply, params)).submit()
  await settled()
  expect([asked.filter(({ data }) => data), toasts]).toEqual([[], [toast]])
})

it('a use record that was lost on the way is sent again from the hub, once', async () => {
  const record = 'srv_tch_piano_room_use_record'
  let isLost = true
  const { open, written } = fakeApp({
    answer: ({ serviceName }) => (isLost && serviceName === record ? undefined : rows()),
  })
  const screen = await open(PianoRoomApply, { pianoArg: unit, userInfoObj })
  screen.useReason = '练琴'
  await screen.submit()
  await settled()
  isLost = false
  await open(PianoRoomOrder)
  await open(PianoRoomOrder)
  expect(written(record)).toMatchObject([{ apply_reason: '练琴' }, { apply_reason: '练琴', person_no: 'T1' }])
})

it('a search without an answer shows no rows of another one, and a pull repeats it', async () => {
  let answer: Response | undefined = rows({ id: 1 })
  const { open, asked } = fakeApp({ answer: () => answer })
  const hub = await open(PianoRoomOrder)
  answer = undefined
  hub.searchloadPianoRoomApplyListData2()
  await settled()
  expect([hub.rows, hub.list.status]).toEqual([[], 'catch'])
  await hub.refreshLoader()
  expect(asked.at(-1)!.relation_condition).toBeDefined()
  await hub.endSearch()
  expect([hub.searchInForce, asked.at(-1)!.relation_condition]).toEqual([undefined, undefined])
})

it('after a failed read the grid keeps the days that its rows are about', async () => {
  vi.useFakeTimers({ now: new Date('2024-03-05T12:00Z') })
  let answer: Response | undefined = rows({ piano_no: 'A101', use_date: '2024-03-08', o_state: '已占用' })
  const screen = await fakeApp({ answer: () => answer }).open(PianoRoomOccupy)
  vi.setSystemTime(new Date('2024-03-06T12:00Z'))
  answer = undefined
  await screen.load()
  expect(screen.grid[0]!.days.map(({ state }) => state)).toEqual(['空闲', '空闲', '空闲', '已占用'])
})

it("without its key nothing reads other people's hours, passwords or roles, or touches their rooms", async () => {
  const { app, open, asked } = fakeApp({ user: { uid: '7' }, answer: () => rows({ proc_instance_no: 'P2' }) })
  await (await open(PianoRoomOccupyDetails, { use_date: unit.use_date })).toNewPianoRoomApply()
  await open(HasOrderPianoDetails, { pianoArg: { ...unit, id: undefined } })
  await open(ToExamineDetails, { pianoArg: {} })
  await new PassedHour(app, { ...hour, pianoroom_no: null }, 'P1').carryOut()
  expect(asked).toEqual([])
})

it("a student's search keeps to his own rows, also on its second page", async () => {
  const { open, asked } = fakeApp({
    user: { user_number: 'S1', user_type: '2' },
    answer: () => ({ ...rows({ id: 1 }), page: { pageNo: 1, rownumber: 10, total: 30 } }),
  })
  const hub = await open(PianoRoomOrder)
  hub.search.personNo = 'S2'
  hub.searchloadPianoRoomApplyListData2()
  await settled()
  await hub.list.more()
  expect(asked.at(-1)).toMatchObject({
    page: { pageNo: 2 },
    condition: [{ colName: 'person_no', value: 'S1' }],
    relation_condition: { data: [{ data: [{ colName: 'today' }] }] },
  })
})

it('a pass without its answers is carried out to the end when the application is opened again', async () => {
  vi.useFakeTimers()
  const application = { ...hour, proc_instance_no: 'P1', person_no: 'S1', proc_state: '琴房管理员审批' }
  const free = { user_state: '空闲' } as Row
  const uses: Row[] = []
  let isLost = true
  const { open, asked } = fakeApp({
    answer: ({ serviceName = '', queryMethod, data }) => {
      const [row = {}] = [data ?? {}].flat()
      if (queryMethod === 'approval') application.proc_state = '完成'
      else if (!data) {
        if (isLost) return undefined
        if (serviceName.startsWith('sy_sys')) return rows()
        if (serviceName.startsWith('srv_tch_piano_room_apply')) return rows({ ...application })
        return serviceName.includes('unit') ? rows(free) : rows(...uses)
      } else if (serviceName.includes('unit')) Object.assign(free, row)
      else uses.push(row)
      return isLost ? undefined : rows()
    },
  })
  const params = { proc_instance_no: 'P1', applyData: application }
  const approval = await open(PianoRoomApproval, params)
  approval.proc_result = 'pass'
  void approval.publicCall()
  await settled()
  approval.end() // without an answer the approver has left, and perhaps the app too

  const openAgain = async () => {
    await open(ToExamineDetails, { pianoArg: { ...application }, proc_instance_no: 'P1' })
    await vi.advanceTimersByTimeAsync(10)
  }
  await openAgain() // the line is still dead
  expect([free.user_state, uses]).toEqual(['空闲', []])
  isLost = false
  await openAgain()
  expect([free, uses]).toMatchObject([{ user_state: '已预订', apply_person: 'S1' }, [{ person_no: 'S1' }]])
  await openAgain()
  expect(asked.filter(({ queryMethod }) => queryMethod === 'approval')).toHaveLength(1)
  expect(uses).toHaveLength(1)
})

it('the hub shows a new booking on the way back, and says what it was searched for until a pull', async () => {
  const { open, asked } = fakeApp()
  const hub = await open(PianoRoomOrder)
  hub.search.pianoNo = 'A101'
  hub.searchloadPianoRoomApplyListData2()
  await settled()
  expect(hub.searchInForce).toMatch(/^20\d\d-\d\d-\d\d A101$/)
  const before = asked.length
  hub.ionViewWillEnter()
  await settled()
  expect(asked.slice(before).map(({ relation_condition }) => !!relation_condition)).toEqual([
    true,
    true,
    true,
  ])
  await hub.refreshLoader()
  expect([hub.searchInForce, asked.at(-1)!.relation_condition]).toEqual([undefined, undefined])
})
