import { expect, it, onTestFinished, vi } from 'vitest'
import type { Row } from '../backend/records'
import { fakeApp, rows, settled } from '../testing/fakeApp'
import { date, datetime, input, plainAdd, processAdd, user } from './index'

const form = processAdd({
  title: '',
  service: 'srv_x',
  process: 'proc-x',
  columns: {
    title: input('题'),
    begin: datetime('始', undefined, { needDefault: true }),
    person: user('人'),
    day: date('日'),
  },
  fields: ['title', 'begin', 'person', 'day'],
  prefill: { day: ({ params }) => params.day }, // for example the day that was chosen in a calendar
})

type Loss = 'request' | 'answer' | 'late' | undefined

/** A server that stores applications. `losses` says what is lost or late, `reads` which reads get an answer. */
function school(losses: Loss[], reads: boolean[] = []) {
  const stored: Row[] = []
  const late: (() => void)[] = []
  const fake = fakeApp({
    replies: { alert: Array(9).fill(0) }, // the user declines every question
    answer: {
      srv_x({ data }) {
        const loss = losses.shift()
        if (loss === 'request') return undefined
        const proc_instance_no = `P${stored.length + 1}`
        const { person, ...row } = data as Row
        const create_time = new Date().toISOString()
        stored.push({ ...row, person: `名${person}`, proc_instance_no, create_time })
        const answer = { state: 'SUCCESS', resultMessage: '提交成功', proc_instance_no, biz_no: 'B' }
        if (loss === 'late') return new Promise<Row>((resolve) => late.push(() => resolve(answer)))
        return loss ? undefined : answer
      },
      srv_x_select: () => (reads.shift() === false ? undefined : rows(...stored.toReversed())),
    },
  })
  async function file(values: Row, params?: Row) {
    const screen = await fake.open(form, params)
    Object.assign(screen.record, values)
    await screen.onActionClick('apply')
    screen.end()
  }
  return { ...fake, stored, file, late }
}

const forOne = { title: '开会', person: 'S1' }
const forAnother = { title: '开会', person: 'S2' }

it.each<[string, Loss[], Row, number, string]>([
  ['that gets lost is not reported as a success', [undefined, 'request'], forAnother, 1, '没有收到答复'],
  ['with the same content is stored if the user has seen the first succeed', [], forOne, 2, '提交成功'],
  ['with the same content is not stored after a lost answer', ['answer'], forOne, 1, '没有重复提交'],
  ['that differs needs a confirmation after a lost answer', ['answer'], forAnother, 1, '内容可能与这次不同'],
])('a second application %s', async (_, losses, second, count, told) => {
  const { file, seen, stored } = school(losses, losses[0] ? [false] : [])
  await file(forOne)
  seen.length = 0
  await file(second)
  expect(stored).toHaveLength(count)
  expect(seen.filter((one) => typeof one === 'string' && one !== 'closed')).toEqual([
    expect.stringContaining(told),
  ])
})

it.each<[string, Row, Row, number]>([
  ['stores a second application for another time', { begin: '2024-05-01 14:00:00' }, {}, 2],
  ['stores a second application for another prefilled day', {}, { day: '2024-05-08' }, 2],
  ['does not store an identical application twice', {}, {}, 1],
])('%s if the user closes the first form before its answer arrives', async (_, values, params, count) => {
  const { file, open, stored, late } = school(['late'])
  const entered = { title: '看病', begin: '2024-05-01 08:00:00' }
  const opened = { day: '2024-05-01' }
  const first = await open(form, opened)
  Object.assign(first.record, entered)
  void first.onActionClick('apply')
  await settled()
  first.end()
  const filed = file({ ...entered, ...values }, { ...opened, ...params })
  await settled()
  late.shift()!()
  await filed
  expect(stored).toHaveLength(count)
})

it.each([
  ['an application', form],
  ['a record', plainAdd({ title: '', service: 'srv_x', columns: { title: input('题') }, fields: ['title'] })],
])('does not store %s twice if its answer arrived after the user had closed the form', async (_, add) => {
  const { open, stored, late } = school(['late'])
  for (let time = 0; time < 2; time++) {
    const screen = await open(add)
    screen.record.title = '开会'
    void screen.onActionClick('apply')
    await settled()
    screen.end()
    late.shift()?.()
    await settled()
  }
  expect(stored).toHaveLength(1)
})

it.each([
  ['does not store an application twice if only the prefilled time differs', 2, 1, '没有重复提交'],
  ['stores an application with the same text again a week later', 7 * 24 * 60, 2, '提交成功'],
])('%s', async (_, minutes, count, told) => {
  vi.useFakeTimers({ toFake: ['Date'] })
  onTestFinished(() => void vi.useRealTimers())
  const { file, seen, stored } = school(['answer'], [false])
  await file({ title: '水龙头漏水' })
  vi.setSystemTime(Date.now() + minutes * 60_000)
  await file({ title: '水龙头漏水' })
  expect(stored).toHaveLength(count)
  expect(seen).toContainEqual(expect.stringContaining(told))
})
