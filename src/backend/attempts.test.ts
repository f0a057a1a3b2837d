import { describe, expect, it, onTestFinished, vi } from 'vitest'
import { fakeApp, hold, refusal, settled } from '../testing/fakeApp'
import { Attempts, type Once, type Send } from './attempts'
import { findLost, findStored, lostRow, type Finding } from './finding'
import { Notebook } from './notebook'
import { adding, changing, deleting, eq, reading, type Query, type Response, type Row } from './records'
import { anyTable } from './tables'
import { write, type WriteOptions } from './writes'

const success: Response = { state: 'SUCCESS' }

/** An app whose writes get these answers, one after the other. Undefined means no response. */
function desk(answers: (Response | undefined)[], { alert }: { alert?: number[] } = {}) {
  const { app, seen, kept } = fakeApp({ replies: alert && { alert } })
  let sent = 0
  const send: Send = async (remember) => (await remember(), answers[sent++])
  /** Sends a write as a screen does. */
  const once = async (once: Once, by = send, options?: WriteOptions) =>
    (await write(app, by, { once, ...options })).answer
  return { app, once, send, seen, kept, sent: () => sent }
}

describe('a write without a response', () => {
  it.each<[string, Finding, number, object | undefined]>([
    ['is not sent again if it has arrived', { answer: { ...success, biz_no: 'B1' } }, 1, { biz_no: 'B1' }],
    ['is sent again without a question if it never arrived', 'absent', 2, success],
    ['is sent again if the server cannot tell and the user agrees', 'unclear', 2, success],
    ['is not sent again if the search for it gets no response either', undefined, 1, undefined],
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

  it('is searched for at once, and counts as a success if it is found', async () => {
    const { once, seen } = desk([undefined])
    expect(await once({ kind: 'leave', find: async () => ({ answer: success }) })).toEqual(success)
    expect(seen).toEqual([])
  })

  it('is remembered after a restart, and not sent again if the user declines', async () => {
    const { app, once, sent, seen } = desk([undefined, success], { alert: [0, 0] })
    await once({ kind: 'top-up 50' })
    app.attempts = new Attempts(app.api, new Notebook(app.stored))
    expect(await once({ kind: 'top-up 50' })).toBeUndefined()
    expect(sent()).toBe(1)
    expect(seen[1]).toContain('仍要再次提交吗')
    expect(await once({ kind: 'top-up 20' })).toEqual(success) // another amount is another top-up
  })

  it('causes only one question, even if its repeat is refused', async () => {
    const { once, sent, seen } = desk([undefined, refusal('余额不足'), success, success])
    for (let tap = 0; tap < 4; tap++) await once({ kind: 'top-up 50' })
    expect([seen.length, sent()]).toEqual([3, 4]) // messages: no response, the question, the refusal
  })

  it('is remembered when its user signs in again, but not for another user', async () => {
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

  it('is forgotten at sign-out if the account is not known yet, even if a response arrives later', async () => {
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

it('an identical write is refused while the first one is under way', async () => {
  const { once, seen, sent, send } = desk([success])
  const first = once({ kind: 'leave' }, async (remember) => (await settled(), send(remember)))
  expect(await once({ kind: 'leave' })).toBeUndefined()
  expect([await first, sent(), seen]).toEqual([success, 1, ['上一次提交还在处理中，请勿重复提交']])
})

it('a second change of the same row is sent only after the first one has ended', async () => {
  const { app, held, seen } = fakeApp({ answer: () => hold })
  const save = (id: number, phone: string) =>
    write(app, changing(anyTable('srv_a'), [eq('id', id)], { phone }))
  const sent = () => held.map(({ query }) => (query.data as Row[])[0]!.phone)
  const saves = [save(1, 'old'), save(1, 'newer'), save(1, 'newest'), save(2, 'other')]
  await settled()
  expect(sent()).toEqual(['old', 'other'])
  await held[0]!.release() // without a response
  expect(sent()).toEqual(['old', 'other', 'newer'])
  await app.login.clearSysCache()
  app.session.confirm() // the next user has signed in
  for (const request of held) await request.release(success)
  await Promise.all(saves)
  expect(sent()).toEqual(['old', 'other', 'newer']) // 'newest' would be sent as the next user
  expect(seen).toEqual(['没有收到答复，请先查看是否已经提交']) // about 'old' only: nothing is shown after the sign-out
})

it.each<[string, number, Query]>([
  ['a change', 20, changing(anyTable('srv_a'), [eq('id', 1)], { phone: '1' })],
  ['a deletion', 20, deleting(anyTable('srv_a'), [eq('id', 1)])],
  ['an addition', 60, adding(anyTable('srv_a'), [{ phone: '1' }])],
])('%s without a response times out after %i s', async (_, seconds, query) => {
  const { app } = fakeApp({ answer: () => hold })
  vi.useFakeTimers()
  onTestFinished(() => void vi.useRealTimers())
  const end = write(app, query)
  await vi.advanceTimersByTimeAsync(seconds * 1000 - 100)
  expect(await Promise.race([end, 'waiting'])).toBe('waiting')
  await vi.advanceTimersByTimeAsync(200)
  expect(await end).toEqual({ isStored: false })
})

it('a write that waits for another one is not sent after the user has signed out', async () => {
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
  ['the same write is not sent again', 'a', undefined, 1, ['的提交已经成功']],
  ['a different write is sent', 'b', undefined, 2, []],
  ['the same write is sent again after 15 minutes', 'a', 15, 2, []],
])('if the user left before the response arrived, %s', async (_, sent, minutes, times, told) => {
  vi.useFakeTimers({ toFake: ['Date'] })
  onTestFinished(() => void vi.useRealTimers())
  const { once, seen, sent: count, send } = desk([success, success])
  await once({ kind: 'leave', entered: 'a' }, send, { keepsAnswer: () => true })
  vi.setSystemTime(Date.now() + (minutes ?? 0) * 60_000)
  expect(await once({ kind: 'leave', entered: sent })).toMatchObject({ state: 'SUCCESS' })
  expect([count(), seen]).toEqual([times, told.map((text) => expect.stringContaining(text))])
})

it.each([
  ['the same write is not sent again', 'a', 1, '的提交已经成功'],
  ['a corrected one is sent if the user agrees', 'b', 2, '仍要再次提交吗'],
])('if a write without a response has arrived, %s', async (_, sent, times, told) => {
  const { once, seen, sent: count } = desk([undefined, success])
  const findings: Finding[] = [undefined, { answer: success }]
  const find = async () => findings.shift()
  await once({ kind: 'leave', entered: 'a', find })
  await once({ kind: 'leave', entered: sent, find })
  expect([count(), seen.at(-1)]).toEqual([times, expect.stringContaining(told)])
})

describe('an application without a response', () => {
  const at = Date.UTC(2024, 4, 1, 1, 0) // 09:00 in China
  const sent = { reason: '看病', days: 2, begin: '2024-05-02 08:00:00', file_no: 'F1', empty: '' }
  const stored = { id: 7, reason: '看病', days: '2.00', begin: '2024/05/02 08:00:00.0', empty: null }

  it.each<[string, Row[], unknown]>([
    ['counts as not stored if there are no rows', [], 'absent'],
    ['is found if a row is recent and equal', [{ ...stored, create_time: '2024-05-01 09:01:10' }], 7],
    ['is found if the time of its row is in UTC', [{ ...stored, create_time: '2024-05-01T01:00:30Z' }], 7],
    [
      'is unclear if an equal row is recent in UTC, but eight hours old in China time',
      [{ ...stored, create_time: '2024-05-01 01:00:30' }],
      'unclear',
    ],
    [
      'is unclear if an equal row is a week old',
      [{ ...stored, create_time: '2024-04-24 09:00:00' }],
      'unclear',
    ],
    [
      'is unclear if a recent row has another reason',
      [{ ...stored, reason: '探亲', create_time: '2024-05-01 09:00:00' }],
      'unclear',
    ],
    [
      'counts as not stored if the only row is different and a week old',
      [{ ...stored, days: 3, create_time: '2024-04-24 09:00:00' }],
      'absent',
    ],
  ])('%s', (_, rows, expected) => {
    vi.stubEnv('TZ', 'Asia/Shanghai')
    onTestFinished(() => void vi.unstubAllEnvs())
    const found = lostRow(rows, sent, { what: 'leave', at, isRepeat: true, isOfAnother: () => false })
    expect(typeof found === 'object' ? found.answer.id : found).toBe(expected)
  })
})

it('a search without a value for its key cannot tell whether a write has arrived', async () => {
  const { app } = desk([])
  const query = reading(anyTable('srv_a'), [eq('id', null)])
  const lost = { what: 'reply', at: Date.now(), isRepeat: true, isOfAnother: () => false }
  expect(await findStored(app.api, query)).toBe('unclear')
  expect(await findLost(app.api, query, lost, { text: 'yes' })).toBe('unclear')
})

it('a row is not attributed to another write whose response contained no row id', async () => {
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
  expect(isOfAnother).toBe(false) // a missing proc_instance_no must not match either
})

describe('follow-up work', () => {
  it('is done by begin() once the search of resume() has found nothing', async () => {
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

  it('stops when the user signs out', async () => {
    const { attempts, notebook, login } = desk([]).app
    for (const what of ['due 1', 'due 2']) await notebook.put({ what })
    const work = vi.fn(async () => void (await login.clearSysCache()))
    await attempts.resume(() => true, work)
    expect(work).toHaveBeenCalledTimes(1)
  })
})
