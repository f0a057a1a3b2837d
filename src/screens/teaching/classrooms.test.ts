import { afterEach, expect, it, vi } from 'vitest'
import { eq, type Query } from '../../backend/records'
import { fakeApp, hold, refusal, rows, settled } from '../../testing/fakeApp'
import { classroomTakeAdd } from './bookings'
import { ClassRoom } from './ClassRoom'
import { ClassRoomDetails } from './ClassRoomDetails'

afterEach(() => void vi.useRealTimers())

const places = rows({ campus_no: 'C1', building_no: 'A', building_layer: 0 })
const valuesOf = ({ condition }: Query) => condition!.map(({ value }) => value)

/** Opens the occupancy screen, which shows the room of the first floor. Later requests wait for `release`. */
async function onFirstFloor() {
  const fake = fakeApp({ answer: () => hold })
  const screen = await fake.open(ClassRoom)
  for (const answer of [places, places, places, rows({ classroom_no: 'A1' })])
    await fake.held.at(-1)!.release(answer)
  return { ...fake, screen }
}

it('the first campus, building and floor are chosen in turn, and floor "0" is no filter', async () => {
  const { screen, asked } = await onFirstFloor()
  expect(asked.map(valuesOf)).toEqual([[], ['C1'], ['A'], [screen.dateStarts, 'C1', 'A']])
  expect(screen.classRoomList.value).toEqual([{ classroom_no: 'A1' }])
})

it.each([
  ['campus', 0],
  ['building', 1],
])(
  'after the user picks another %s, the old rooms disappear, even if no new response arrives',
  async (_, choice) => {
    const { screen, held } = await onFirstFloor()
    void screen.setSelectData('next')
    void screen.choose(choice, 'other')
    await settled()
    await held[4]!.release(rows({ classroom_no: 'A1' }))
    await held[5]!.release()
    expect([screen.classRoomList.value, held.length]).toEqual([undefined, 6])
  },
)

it('late responses for another building or another day are ignored', async () => {
  const { screen, held } = await onFirstFloor()
  void screen.choose(1, 'B')
  void screen.choose(1, 'S')
  await settled()
  await held[5]!.release(rows({ building_layer: '2' }))
  await held[4]!.release(rows({ building_layer: '9' }))
  void screen.setSelectData('pre')
  await settled()
  await held[7]!.release(rows({ classroom_no: 'yesterday' }))
  await held[6]!.release(rows({ classroom_no: 'today' }))
  expect(valuesOf(held[7]!.query)).toEqual([screen.dateStarts, 'C1', 'S', '2'])
  expect(screen.classRoomList.value).toEqual([{ classroom_no: 'yesterday' }])
})

it('if the app stays open overnight, it shows the rooms of the new day in the morning', async () => {
  vi.useFakeTimers({ now: new Date(2019, 4, 9, 22), toFake: ['Date', 'setInterval'] })
  const { asked } = await onFirstFloor()
  vi.setSystemTime(new Date(2019, 4, 10, 7))
  vi.advanceTimersByTime(2000)
  await settled()
  expect(valuesOf(asked.at(-1)!)).toEqual(['2019-05-10', 'C1', 'A'])
})

it('a floor with more rooms than fit on a page shows all of them', async () => {
  const { screen, asked, held } = await onFirstFloor()
  void screen.setSelectData('next')
  for (const classroom_no of ['A1', 'A2']) {
    await settled()
    await held.at(-1)!.release({ ...rows({ classroom_no }), page: { total: 2 } })
  }
  expect(asked.slice(-2).map(({ page }) => page?.pageNo)).toEqual([1, 2])
  expect(screen.classRoomList.value).toEqual([{ classroom_no: 'A1' }, { classroom_no: 'A2' }])
})

it('without a response, the retry panel appears, and changing the day reads the rooms by date only', async () => {
  const { open, asked, seen } = fakeApp({ answer: () => undefined })
  const screen = await open(ClassRoom)
  expect(screen.chain.status).toBe('catch')
  await screen.refreshLoader()
  await screen.setSelectData('next')
  expect([asked.at(-1)!.condition, seen]).toEqual([[eq('date', screen.dateStarts)], []])
})

it('a retry reads the floors of the chosen building, not of the first one', async () => {
  const { screen, held } = await onFirstFloor()
  void screen.choose(1, 'B')
  await settled()
  await held[4]!.release()
  void screen.chain.retry()
  await settled()
  expect([screen.chain.status, valuesOf(held[5]!.query)]).toEqual(['loading', ['B']])
})

it('only free sections can be chosen, and each confirmation passes on the current choice', async () => {
  const { open, seen } = fakeApp()
  const room = { j1: '未占用', j2: '未占用', j3: '', j4: '未占用' }
  const screen = await open(ClassRoomDetails, room)
  for (const taps of [
    [3, 5],
    [2, 1],
    [2, 4],
  ]) {
    for (const section of taps) screen.selectone(section)
    await screen.openPage()
  }
  await open(ClassRoomDetails)
  expect(seen).toEqual([
    '请先选择节次！',
    ['classroomTakeAdd', { ...room, jiecistr: '1,2', jiecinum: 3 }],
    ['classroomTakeAdd', { ...room, jiecistr: '1,4', jiecinum: 9 }],
    '无法获取教室信息，详情请联系管理员！',
  ])
})

it('a booking is sent once after a double tap, and the reason stays on the form after a refusal', async () => {
  const { open, held, seen, written } = fakeApp({
    answer: ({ queryMethod }) => (queryMethod === 'startProc' ? hold : rows()),
  })
  const screen = await open(classroomTakeAdd, { building_layer: '1', jiecistr: '1,4', jiecinum: 9 })
  screen.field('apply_cause').value = '答疑'
  screen.field('building_layer').value = '2'
  void screen.onActionClick('apply')
  void screen.onActionClick('apply')
  await settled()
  await held[0]!.release(refusal('已被占用'))
  expect(written('srv_tch_classroom_take_up_apply')).toEqual([
    { building_layer: '2', tier: '2', jieci: '1,4', section_no: 9, apply_user: 'T1', apply_cause: '答疑' },
  ])
  expect([seen, screen.field('apply_cause').value]).toEqual([['已被占用'], '答疑'])
})
