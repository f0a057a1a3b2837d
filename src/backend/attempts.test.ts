import { describe, expect, it, onTestFinished, vi } from 'vitest'
import { fakeApp, hold, refusal, settled } from '../testing/fakeApp'
import { Attempts, type Once, type Send } from './attempts'
import { findStored, lostRow, type Finding } from './finding'
import { Notebook } from './notebook'
import { adding, changing, deleting, eq, reading, type Query, type Response, type Row } from './records'
import { anyTable } from './tables'
import { write, type WriteOptions } from './writes'

const success: Response = { state: 'SUCCESS' }

/** Sends one write after the other to a school that loses the first answers. */
function desk(answers: (Response | undefined)[], { alert }: { alert?: number[] } = {}) {
  const { app, seen, kept } = fakeApp({ replies: alert && { alert } })
  let sent = 0
  const send: Send = async (remember) => (await remember(), answers[sent++])
  /** As screens do it. */
  const once = async (once: Once, by = send, options?: WriteOptions) =>
    (await write(app, by, { once, ...options })).answer
  return { app, once, send, seen, kept, sent: () => sent }
}

describe('a write without an answer', () => {
  it.each<[string, Finding, number, object | undefined]>([
    ['has arrived: nothing is sent again', { answer: { ...success, biz_no: 'B1' } }, 1, { biz_no: 'B1' }],
    ['never arrived: it is sent again without a question', 'absent', 2, success],
    ['nobody can tell: the user, who is asked, sends it again', 'unclear', 2, success],
    ['the look-up is lost too: nothing is sent', undefined, 1, undefined],
  ])('%s', async (_, found, times, outcome) => {
    const { once, sent } = desk([undefined, success])
    const findings: Finding[] = [undefined, found]
    const find = async () => findings.shift()
    expect(await once({ kind: 'leave', find })).toBeUndefined()
    const second = await once({ kind: 'leave', find })
    expect(sent()).toBe(times)
    if (outcome) expect(second).toMatchObject(outcome)
    else expect(second).toBeUndefined()
  })

  it('is looked for at once, and what is found stands in for the answer', async () => {
    const { once, seen } = desk([undefined])
    expect(await once({ kind: 'leave', find: async () => ({ answer: success }) })).toEqual(success)
    expect(seen).toEqual([])
  })

  it('is remembered over a restart, and not repeated by a user who holds back', async () => {
    const { app, once, sent, seen } = desk([undefined, success], { alert: [0, 0] })
    await once({ kind: 'top-up 50' })
    app.attempts = new Attempts(app.api, new Notebook(app.stored))
    expect(await once({ kind: 'top-up 50' })).toBeUndefined()
    expect(sent()).toBe(1)
    expect(seen[1]).toContain('仍要再次提交吗')
    expect(await once({ kind: 'top-up 20' })).toEqual(success) // another amount is another top-up
  })

  it('is asked about once, also when its repeat is refused', async () => {
    const { once, sent, seen } = desk([undefined, refusal('余额不足'), success, success])
    for (let tap = 0; tap < 4; tap++) await once({ kind: 'top-up 50' })
    expect([seen.length, sent()]).toEqual([3, 4]) // the silence, the question and the refusal
  })

  it('is known to its user when he has signed out and in again, and to nobody else', async () => {
    const { app, once, sent, seen } = desk([undefined, success], { alert: [0, 0] })
    const signIn = async (user_number: string) => {
      await app.login.clearSysCache()
      await app.stored.set('user_number', user_number)
    }
    await signIn('S1')
    await once({ kind: 'top-up 50' })
    await signIn('S2')
    await once({ kind: 'top-up 50' })
    expect([sent(), seen.length]).toEqual([2, 1])
    await signIn('S1')
    await once({ kind: 'top-up 50' })
    expect([sent(), seen.at(-1)]).toEqual([2, expect.stringContaining('仍要再次提交吗')])
  })

  it("is nobody else's either while the account of its user is not known, nor is an answer after that", async () => {
    const { app, once, kept } = desk([undefined, success])
    await app.stored.remove('user_number')
    await once({ kind: 'leave' })
    let release!: (answer: Response) => void
    const late = once({ kind: 'late' }, () => new Promise<Response>((resolve) => (release = resolve)))
    await settled()
    await app.login.clearSysCache()
    release(success)
    expect(await late).toBeUndefined()
    expect(kept.write_attempts).toBeUndefined()
  })
})

it('the same write again is refused while the first is under way, from whichever screen', async () => {
  const { once, seen, sent, send } = desk([success])
  const first = once({ kind: 'leave' }, async (remember) => (await settled(), send(remember)))
  expect(await once({ kind: 'leave' })).toBeUndefined()
  expect([await first, sent(), seen]).toEqual([success, 1, ['上一次提交还在处理中，请勿重复提交']])
})

it('a correction leaves only after the change that it corrects has ended', async () => {
  const { app, held, seen } = fakeApp({ answer: () => hold })
  const save = (id: number, phone: string) =>
    write(app, changing(anyTable('srv_a'), [eq('id', id)], { phone }))
  const sent = () => held.map(({ query }) => (query.data as Row[])[0]!.phone)
  const saves = [save(1, 'old'), save(1, 'newer'), save(1, 'newest'), save(2, 'other')]
  await settled()
  expect(sent()).toEqual(['old', 'other'])
  await held[0]!.release() // whatever became of it
  expect(sent()).toEqual(['old', 'other', 'newer'])
  await app.login.clearSysCache()
  for (const request of held) await request.release(success)
  await Promise.all(saves)
  expect(sent()).toEqual(['old', 'other', 'newer']) // nothing of his goes out in the next user's name
  expect(seen).toEqual(['没有收到答复，请先查看是否已经提交']) // of the first: the next user reads of none
})

it.each<[string, number, Query]>([
  ['a correction', 20, changing(anyTable('srv_a'), [eq('id', 1)], { phone: '1' })],
  ['a deletion', 20, deleting(anyTable('srv_a'), [eq('id', 1)])],
  ['an addition', 60, adding(anyTable('srv_a'), [{ phone: '1' }])],
])('who gets no answer to %s waits for %i s', async (_, seconds, query) => {
  const { app } = fakeApp({ answer: () => hold })
  vi.useFakeTimers()
  onTestFinished(() => void vi.useRealTimers())
  const end = write(app, query)
  await vi.advanceTimersByTimeAsync(seconds * 1000 - 100)
  expect(await Promise.race([end, 'waiting'])).toBe('waiting')
  await vi.advanceTimersByTimeAsync(200)
  expect(await end).toEqual({ isStored: false })
})

it('a write that waits for another one is not sent once its user has signed out', async () => {
  const { app, once, sent, seen } = desk([success])
  let release!: (answer: Response) => void
  const first = once({ kind: 'leave', entered: 'a' }, () => new Promise((resolve) => (release = resolve)))
  const second = once({ kind: 'leave', entered: 'b' })
  await settled()
  expect(seen).toEqual(['上一次提交还在处理中，请稍候'])
  await app.login.clearSysCache()
  release(success)
  expect([await first, await second, sent()]).toEqual([undefined, undefined, 0])
})

it.each([
  ['the same', 'a', undefined, 1, ['的提交已经成功']],
  ['another one', 'b', undefined, 2, []],
  ['the same a quarter of an hour later', 'a', 15, 2, []],
])('who has left before the answer came, and sends %s', async (_, sent, minutes, times, told) => {
  vi.useFakeTimers({ toFake: ['Date'] })
  onTestFinished(() => void vi.useRealTimers())
  const { once, seen, sent: count, send } = desk([success, success])
  await once({ kind: 'leave', entered: 'a' }, send, { keepsAnswer: () => true })
  vi.setSystemTime(Date.now() + (minutes ?? 0) * 60_000)
  expect(await once({ kind: 'leave', entered: sent })).toMatchObject({ state: 'SUCCESS' })
  expect([count(), seen]).toEqual([times, told.map((text) => expect.stringContaining(text))])
})

it.each([
  ['the same', 'a', 1, '的提交已经成功'],
  ['a corrected one', 'b', 2, '仍要再次提交吗'],
])('a lost write that has arrived stands in for %s', async (_, sent, times, told) => {
  const { once, seen, sent: count } = desk([undefined, success])
  const findings: Finding[] = [undefined, { answer: success }]
  const find = async () => findings.shift()
  await once({ kind: 'leave', entered: 'a', find })
  await once({ kind: 'leave', entered: sent, find })
  expect([count(), seen.at(-1)]).toEqual([times, expect.stringContaining(told)])
})

describe('the row that a lost application has left', () => {
  const at = Date.UTC(2024, 4, 1, 1, 0) // 09:00 in China
  const sent = { reason: '看病', days: 2, begin: '2024-05-02 08:00:00', file_no: 'F1', empty: '' }
  const stored = { id: 7, reason: '看病', days: '2.00', begin: '2024/05/02 08:00:00.0', empty: null }

  it.each<[string, Row[], unknown]>([
    ['no row at all', [], 'absent'],
    ['recent and equal', [{ ...stored, create_time: '2024-05-01 09:01:10' }], 7],
    ['recent at UTC', [{ ...stored, create_time: '2024-05-01T01:00:30Z' }], 7],
    [
      'equal, and recent or of eight hours ago',
      [{ ...stored, create_time: '2024-05-01 01:00:30' }],
      'unclear',
    ],
    ['equal, but of last week', [{ ...stored, create_time: '2024-04-24 09:00:00' }], 'unclear'],
    [
      'recent, but with another reason',
      [{ ...stored, reason: '探亲', create_time: '2024-05-01 09:00:00' }],
      'unclear',
    ],
    ['another one of last week', [{ ...stored, days: 3, create_time: '2024-04-24 09:00:00' }], 'absent'],
  ])('%s', (_, rows, expected) => {
    vi.stubEnv('TZ', 'Asia/Shanghai')
    onTestFinished(() => void vi.unstubAllEnvs())
    const found = lostRow(rows, sent, { what: 'leave', at, isRepeat: true, isOfAnother: () => false })
    expect(typeof found === 'object' ? found.answer.id : found).toBe(expected)
  })
})

it('a search without its key says nothing of a lost write', async () => {
  const { app } = desk([])
  expect(await findStored(app.api, reading(anyTable('srv_a'), [eq('id', null)]))).toBe('unclear')
})

it('a success that names no row says nothing about the rows of others', async () => {
  const { app, once } = desk([success, undefined])
  const table = 'srv_order'
  await once({ kind: 'first', table })
  await once({ kind: 'second', table })
  const isOfAnother = await new Promise((resolve) => {
    void app.attempts.resume(
      ({ what }) => what === 'second',
      async (lost) => void resolve(lost.isOfAnother({ id: 7 })),
    )
  })
  expect(isOfAnother).toBe(false) // it belongs to no process either
})

describe('what is left to do', () => {
  it('is done by who knows more than the search that is under way', async () => {
    const { attempts, notebook } = desk([]).app
    await notebook.put({ what: 'due 1' })
    let end!: (found: Finding) => void
    void attempts.resume(
      () => true,
      () => new Promise((resolve) => (end = resolve)),
    )
    await settled()
    const work = vi.fn(async () => ({ answer: success }))
    const begin = attempts.begin({ what: 'due 1' }, work)
    await settled()
    end('absent')
    await begin
    expect(work).toHaveBeenCalledTimes(1)
  })

  it('is left once the user has signed out', async () => {
    const { attempts, notebook, login } = desk([]).app
    for (const what of ['due 1', 'due 2']) await notebook.put({ what })
    const work = vi.fn(async () => void (await login.clearSysCache()))
    await attempts.resume(() => true, work)
    expect(work).toHaveBeenCalledTimes(1)
  })
})
