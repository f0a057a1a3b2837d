import { afterEach, expect, it, vi } from 'vitest'
import type { Query, Response, Row } from '../../backend/records'
import { schoolTime } from '../../backend/times'
import { noAnswerToWrite } from '../../backend/writes'
import { fakeApp, refusal, rows, settled } from '../../testing/fakeApp'
import { isExpired, isPast, marked, windowOf } from './clock'
import { takeHour } from './due'
import { HasOrderPianoDetails } from './HasOrderPianoDetails'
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

const units = 'srv_tch_piano_reserve_time_unit_info'
const records = 'srv_tch_piano_room_use_record'

/** A school with one hour, for which S1 and S2 have applied. It stores a write even if its response is lost or late. */
function withOneHour(lost: (query: Query) => boolean | Promise<boolean> = () => false, slow = '') {
  const school = {
    unit: { ...unit, user_state: '空闲' } as Row,
    uses: [] as Row[],
    applications: ['S1', 'S2'].map((person_no, index): Row => {
      return { ...hour, person_no, proc_instance_no: `P${index + 1}`, proc_state: '琴房管理员审批' }
    }),
  }
  const { unit: kept, uses, applications } = school
  const handle = ({ serviceName = '', queryMethod, data, condition = [], proc_instance_no }: Query) => {
    const [row = {}] = [data ?? {}].flat()
    const isAsked = (other: Row) =>
      condition.every(({ colName, value }) => !(colName in other) || other[colName] === value)
    if (queryMethod === 'approval') {
      const decided = applications.find((other) => other.proc_instance_no === proc_instance_no)!
      if (decided.proc_state !== '琴房管理员审批') return refusal('您没有当前步骤的审批权限')
      decided.proc_state = row.proc_result === 'pass' ? '完成' : '拒绝'
    } else if (serviceName === units) {
      if (kept.user_state !== '空闲') return refusal('该时段已被预定')
      Object.assign(kept, row)
    } else if (serviceName === records) uses.push(row)
    else if (serviceName.startsWith(`${records}_`)) return rows(...uses)
    else if (serviceName.startsWith(`${units}_detail`)) return rows({ ...kept })
    else if (serviceName.startsWith('srv_tch_piano_room_apply')) return rows(...applications.filter(isAsked))
    return rows()
  }
  const reply = async (query: Query) => {
    const answer = handle(query)
    return (await lost(query)) ? undefined : answer
  }
  const late = (query: Query) =>
    new Promise<Response>((resolve) => setTimeout(() => resolve(handle(query)), 30_000))
  const answer = (query: Query) => (query.serviceName === slow ? late(query) : reply(query))
  return { ...fakeApp({ answer }), school }
}

/** Passes the first application, and does not wait for slow responses. */
async function passFirst({ open, school }: Pick<ReturnType<typeof withOneHour>, 'open' | 'school'>) {
  const applyData = { ...school.applications[0] }
  const screen = await open(PianoRoomApproval, { proc_instance_no: 'P1', applyData })
  screen.proc_result = 'pass'
  void screen.publicCall()
  await settled()
  return screen
}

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

it('before 08:00 in China, the bookable days begin with yesterday (as in UTC), but a search is for today', () => {
  const now = new Date('2024-03-05T07:30+08:00')
  expect(windowOf(now)).toEqual(['2024-03-04', '2024-03-05', '2024-03-06', '2024-03-07'])
  expect(schoolTime(now)).toMatch(/^2024-03-05/)
})

it.each([
  [rows(), 2, '预定琴房成功'],
  [refusal('该时段已被预定'), 1, '该时段已被预定'],
  [undefined, 1, noAnswerToWrite],
])(
  'a double tap books an hour once, and only a booked hour gets a use record (%#)',
  async (reply, writes, toast) => {
    const { open, asked, seen } = fakeApp({ answer: (query) => (query.data ? reply : rows()) })
    const screen = await open(PianoRoomApply, { pianoArg: unit, userInfoObj })
    await Promise.all([screen.submit(), screen.submit()])
    await settled()
    expect(asked.filter(({ data }) => data)).toHaveLength(writes)
    expect(seen).toEqual(['closed', toast])
  },
)

it.each([
  ['T1', '123456'],
  ['S2', ''],
])('for an hour that %s has booked, T1 sees the password "%s"', async (apply_person, password) => {
  const { open } = fakeApp({ answer: () => rows({ room_code: '123456' }) })
  const screen = await open(HasOrderPianoDetails, { pianoArg: { ...unit, apply_person } })
  expect(screen.password.value).toBe(password)
})

/** The day of the booking has begun both in UTC and on the phone. */
const dayOfUse = Math.max(Date.parse('2024-03-05'), new Date(2024, 2, 5).getTime())

it('without a response from the lock system, the door password is unknown, and a retry asks for it again', async () => {
  vi.useFakeTimers({ now: dayOfUse, toFake: ['Date'] })
  let room_code: string | null = null
  const lock = () => (room_code ? rows() : undefined)
  const { open } = fakeApp({
    answer: { srv_compute_lock_password_select: lock, [`${units}_detail_select`]: () => rows({ room_code }) },
  })
  const screen = await open(HasOrderPianoDetails, {
    pianoArg: { ...unit, apply_person: 'T1', lock_phy_addr: '00A1' },
  })
  expect(screen.password.status).toBe('catch')
  room_code = '5517'
  await screen.password.retry()
  expect(screen.password.value).toBe('5517')
})

it('a room without a lock has no password, also if the lock system does not respond', async () => {
  vi.useFakeTimers({ now: dayOfUse, toFake: ['Date'] })
  const { open } = fakeApp({ answer: { [`${units}_detail_select`]: rows({ room_code: null }) } })
  const screen = await open(HasOrderPianoDetails, { pianoArg: { ...unit, apply_person: 'T1' } })
  expect(screen.password.value).toBe('')
})

it('reads the door password again when the day of the booking begins', async () => {
  vi.useFakeTimers({ now: new Date('2024-03-04T23:30Z'), toFake: ['Date', 'setInterval'] })
  const { open, asked } = fakeApp({ answer: () => rows({ room_code: asked.length > 1 ? '5517' : null }) })
  const screen = await open(HasOrderPianoDetails, { pianoArg: { ...unit, apply_person: 'T1' } })
  expect(screen.password.value).toBe('')
  vi.setSystemTime(dayOfUse)
  vi.advanceTimersByTime(2000)
  expect(screen.password.isKnown).toBe(false)
  await settled()
  expect(screen.password.value).toBe('5517')
})

it.each([
  [rows({ order_time: '1' }), rows({ apply_time: '1' }), ['请选择空闲琴房']],
  [rows({ order_time: '1' }), rows({ apply_time: '2' }), ['预定和申请总时长不能超过3小时！']],
  [rows({ order_time: '2' }), refusal('无权'), ['无权', '请选择空闲琴房']],
  [undefined, rows({ apply_time: '2' }), ['服务器或网络请求异常,请稍候再试!']],
  [rows({ order_time: '2' }), undefined, ['服务器或网络请求异常,请稍候再试!']],
])('with %j booked and %j applied for, choosing another hour shows %j', async (held, pending, told) => {
  const { open, toasts } = fakeApp({
    answer: {
      srv_tch_piano_reserve_time_unit_info_order_time_select: held,
      srv_tch_piano_room_apply_time_select: pending,
    },
  })
  const screen = await open(PianoRoomOccupyDetails, { use_date: unit.use_date, userInfoObj })
  await screen.toNewPianoRoomApply()
  expect(toasts).toEqual(told)
})

it('an hour that ends while the user is still choosing or filling in the form is not booked', async () => {
  vi.useFakeTimers({ now: new Date(2024, 2, 5, 8, 50), toFake: ['Date', 'setInterval'] })
  const { open, seen } = fakeApp({ answer: () => rows({ ...unit, user_state: '空闲' }) })
  const hours = await open(PianoRoomOccupyDetails, { ...unit, userInfoObj })
  hours.occupyPianoRoom(hours.units.value![0]!)
  await open(PianoRoomApply, { pianoArg: unit, userInfoObj })
  vi.setSystemTime(new Date(2024, 2, 6, 7))
  vi.advanceTimersByTime(2000)
  await hours.toNewPianoRoomApply()
  expect(seen).toEqual(['当前琴房已过期', 'closed', '当前琴房已过期'])
})

it.each<[string, Response | undefined, string, number]>([
  ['reports an hour that another user has taken', rows({ apply_person: 'T2' }), '该时段已被预定', 0],
  [
    'books a free hour that still names its last user',
    rows({ user_state: '空闲', apply_person: 'T2' }),
    '预定琴房成功',
    1,
  ],
  ['books the hour even if the check gets no response', undefined, '预定琴房成功', 1],
])('after the server has answered "SUCCESS" to a booking, the app %s', async (_, hours, told, uses) => {
  const { open, written, toasts } = fakeApp({
    answer: ({ serviceName }) => (serviceName === `${units}_detail_select` ? hours : rows()),
  })
  await (await open(PianoRoomApply, { pianoArg: unit, userInfoObj })).submit()
  await settled()
  expect([toasts, written(records).length]).toEqual([[told], uses])
})

it.each<[string, (query: Query) => boolean]>([
  ['no response is lost', () => false],
  ['the response to the booking is lost', ({ serviceName }) => serviceName === units],
  ['the response to the use record is lost', ({ serviceName }) => serviceName === records],
  ['all responses are lost', () => true],
])('a booking has exactly one use record in the end when %s', async (_, isLost) => {
  let isBad = true
  const { open, school } = withOneHour((query) => isBad && isLost(query))
  await (await open(PianoRoomApply, { pianoArg: unit, userInfoObj })).submit()
  await settled()
  isBad = false
  for (let times = 2; times--;) await open(PianoRoomOrder)
  expect(school).toMatchObject({ unit: { apply_person: 'T1' }, uses: [{ person_no: 'T1' }] })
})

it.each([units, records])(
  'an hour has one use record even if the server takes 30 seconds to write %s',
  async (slow) => {
    vi.useFakeTimers()
    const { open, school } = withOneHour(undefined, slow)
    await passFirst({ open, school })
    await open(PianoRoomOrder)
    await vi.advanceTimersByTimeAsync(30_000)
    await open(PianoRoomOrder)
    await vi.advanceTimersByTimeAsync(30_000)
    expect(school.uses).toMatchObject([{ person_no: 'S1' }])
  },
)

it('a booking that never arrived is not repeated later, because the user may have chosen another hour', async () => {
  const { open, written } = fakeApp({ answer: { [units]: undefined } })
  await (await open(PianoRoomApply, { pianoArg: unit, userInfoObj })).submit()
  await settled()
  await open(PianoRoomOrder)
  expect([written(units).length, written(records)]).toEqual([1, []])
})

it('after a booking, the hub reads its lists once, and only when the hour is booked', async () => {
  const { open, asked } = withOneHour()
  const hub = await open(PianoRoomOrder)
  const form = await open(PianoRoomApply, { pianoArg: unit, userInfoObj })
  asked.length = 0
  await form.submit()
  void hub.ionViewWillEnter()
  await settled()
  const applications = 'srv_tch_piano_room_apply_money_select'
  expect(asked.map(({ serviceName }) => serviceName)).toEqual([
    units,
    `${units}_detail_select`, // the user that the hour belongs to now
    records,
    applications,
    applications,
    `${units}_detail_select`,
  ])
})

it.each<[string, (query: Query) => boolean]>([
  ['no response is lost', () => false],
  ['the response to the decision is lost', ({ queryMethod }) => queryMethod === 'approval'],
  ['all responses are lost', () => true],
])(
  'after the user has returned to the hub, an approval has been carried out exactly once when %s',
  async (_, isLost) => {
    let isBad = true
    const { open, school, toasts, asked } = withOneHour((query) => isBad && isLost(query))
    const screen = await passFirst({ open, school })
    screen.end() // the user leaves before the screen closes
    isBad = false
    for (let times = 2; times--;) await open(PianoRoomOrder)
    expect(school).toMatchObject({
      unit: { apply_person: 'S1' },
      uses: [{ person_no: 'S1', payment_state: '未支付' }],
      applications: [{ proc_state: '完成' }, { proc_state: '拒绝' }],
    })
    expect(asked.filter(({ queryMethod }) => queryMethod === 'approval')).toHaveLength(2)
    expect(toasts.filter((text) => /权限|已被预定/.test(text))).toEqual([])
  },
)

it.each([
  ['books the hour', false],
  ['does not book the hour again after the hub has booked it', true],
])('a late response to an approval %s', async (_, isByHub) => {
  let arrive: (isLost: boolean) => void
  const late = new Promise<boolean>((resolve) => (arrive = resolve))
  let isBad = false
  const { open, school, toasts } = withOneHour(({ proc_instance_no, serviceName }) =>
    proc_instance_no === 'P1' ? late : isBad && !!serviceName?.startsWith('srv_tch_piano_room_apply'),
  )
  const screen = await passFirst({ open, school })
  screen.end() // the user does not wait for the response
  if (isByHub) await open(PianoRoomOrder)
  isBad = true // the applications can't be read any more
  arrive!(false)
  await settled()
  expect(school.uses).toMatchObject([{ person_no: 'S1' }])
  expect(toasts).not.toContain('该时段已被预定')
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

it('a search without a response does not show the earlier rows, and pull-to-refresh repeats the search', async () => {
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

it('if a read fails after midnight, the grid still shows the old rows under the right days', async () => {
  vi.useFakeTimers({ now: new Date('2024-03-05T12:00Z') })
  let answer: Response | undefined = rows({ piano_no: 'A101', use_date: '2024-03-08', o_state: '已占用' })
  const screen = await fakeApp({ answer: () => answer }).open(PianoRoomOccupy)
  vi.setSystemTime(new Date('2024-03-06T12:00Z'))
  answer = undefined
  await screen.load()
  expect(screen.grid[0]!.days.map(({ state }) => state)).toEqual(['空闲', '空闲', '空闲', '已占用'])
})

it("without a user number or an id, no request reads or changes other people's hours, passwords or roles", async () => {
  const { app, open, asked } = fakeApp({ user: { uid: '7' }, answer: () => rows({ proc_instance_no: 'P2' }) })
  await (await open(PianoRoomOccupyDetails, { use_date: unit.use_date })).toNewPianoRoomApply()
  await open(HasOrderPianoDetails, { pianoArg: { ...unit, id: undefined } })
  await open(ToExamineDetails, { pianoArg: {} })
  await takeHour(app, { use: { ...hour, pianoroom_no: null }, proc_instance_no: 'P1' })
  expect(asked).toEqual([])
})

it("a student's search finds only the student's own rows, also on the second page", async () => {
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

it('on return, the hub repeats its search, which stays until pull-to-refresh ends it', async () => {
  const { open, asked } = fakeApp()
  const hub = await open(PianoRoomOrder)
  hub.search.pianoNo = 'A101'
  hub.searchloadPianoRoomApplyListData2()
  await settled()
  expect(hub.searchInForce).toMatch(/^20\d\d-\d\d-\d\d A101$/)
  const before = asked.length
  void hub.ionViewWillEnter()
  await settled()
  expect(asked.slice(before).map(({ relation_condition }) => !!relation_condition)).toEqual([
    true,
    true,
    true,
  ])
  await hub.refreshLoader()
  expect([hub.searchInForce, asked.at(-1)!.relation_condition]).toEqual([undefined, undefined])
})
