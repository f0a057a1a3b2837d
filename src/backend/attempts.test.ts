import { describe, expect, it } from 'vitest'
import { fakeApp, refusal, settled } from '../testing/fakeApp'
import { Attempts, type Finding } from './attempts'
import { lostRow } from './lostRow'
import type { Response, Row } from './records'

const success: Response = { state: 'SUCCESS' }

/** Sends one write after the other to a school that loses the first answers. */
function desk(answers: (Response | undefined)[], { alert }: { alert?: number[] } = {}) {
  const { app, seen, kept } = fakeApp({ replies: alert && { alert } })
  let sent = 0
  const send = async () => answers[sent++]
  const { attempts } = app
  return { app, attempts, send, seen, kept, sent: () => sent }
}

describe('a write without an answer', () => {
  it.each<[string, Finding<Response>, number, object | undefined]>([
    ['has arrived: nothing is sent again', { answer: { ...success, biz_no: 'B1' } }, 1, { biz_no: 'B1' }],
    ['never arrived: it is sent again without a question', 'absent', 2, success],
    ['nobody can tell: the user, who is asked, sends it again', 'unclear', 2, success],
    ['the look-up is lost too: nothing is sent', undefined, 1, undefined],
  ])('%s', async (_, found, times, outcome) => {
    const { attempts, send, sent } = desk([undefined, success])
    const findings: Finding<Response>[] = [undefined, found]
    const find = async () => findings.shift()
    expect(await attempts.once('leave', send, { find })).toBeUndefined()
    const second = await attempts.once('leave', send, { find })
    expect(sent()).toBe(times)
    if (outcome) expect(second).toMatchObject(outcome)
    else expect(second).toBeUndefined()
  })

  it('is looked for at once, and what is found stands in for the answer', async () => {
    const { attempts, send, seen } = desk([undefined])
    expect(await attempts.once('leave', send, { find: async () => ({ answer: success }) })).toEqual(success)
    expect(seen).toEqual([])
  })

  it('is remembered over a restart, and not repeated by a user who holds back', async () => {
    const { app, attempts, send, sent, seen } = desk([undefined, success], { alert: [0, 0] })
    await attempts.once('top-up 50', send)
    const restarted = new Attempts(app.api, app.stored)
    expect(await restarted.once('top-up 50', send)).toBeUndefined()
    expect(sent()).toBe(1)
    expect(seen[1]).toContain('仍要再次提交吗')
    expect(await restarted.once('top-up 20', send)).toEqual(success) // another amount is another top-up
  })

  it('stays unclear when its repeat is refused, until one is made', async () => {
    const { attempts, send, sent, seen } = desk([undefined, refusal('余额不足'), success, success])
    for (let tap = 0; tap < 4; tap++) await attempts.once('top-up 50', send)
    expect([seen.length, sent()]).toEqual([3, 4]) // the silence, and a question before each of two repeats
  })

  it('goes with its session, and an answer after that reaches nobody', async () => {
    const { app, attempts, send, kept } = desk([undefined, success])
    await attempts.once('leave', send)
    let release!: (answer: Response) => void
    const late = attempts.once('late', () => new Promise<Response>((resolve) => (release = resolve)))
    await settled()
    await app.login.clearSysCache()
    release(success)
    expect(await late).toBeUndefined()
    expect(kept.write_attempts).toBeUndefined()
  })
})

it('the same write again is refused while the first is under way, from whichever screen', async () => {
  const { attempts, seen, sent, send } = desk([success])
  const first = attempts.once('leave', async () => (await settled(), send()))
  expect(await attempts.once('leave', send)).toBeUndefined()
  expect([await first, sent(), seen]).toEqual([success, 1, ['上一次提交还在处理中，请勿重复提交']])
})

it('a form that was opened before the first one had succeeded learns of that in place of a second write', async () => {
  const { attempts, seen, sent, send } = desk([success, refusal('已满'), success])
  const since = attempts.answered
  const first = await attempts.once('leave', send, { since })
  expect(await attempts.once('leave', send, { since })).toBe(first)
  expect([sent(), seen]).toEqual([1, [expect.stringContaining('的提交已经成功')]])

  const later = { since: attempts.answered }
  for (const outcome of ['FAILURE', 'SUCCESS'])
    expect(await attempts.once('leave', send, later)).toMatchObject({ state: outcome })
})

describe('the row that a lost application has left', () => {
  const at = Date.UTC(2024, 4, 1, 1, 0) // 09:00 in China
  const sent = { reason: '看病', days: 2, begin: '2024-05-02 08:00:00', file_no: 'F1', empty: '' }
  const stored = { id: 7, reason: '看病', days: '2.00', begin: '2024/05/02 08:00:00.0', empty: null }

  it.each<[string, Row[], unknown]>([
    ['no row at all', [], 'absent'],
    ['recent and equal', [{ ...stored, create_time: '2024-05-01 09:01:10' }], 7],
    ['recent by a clock at UTC', [{ ...stored, create_time: '2024-05-01T01:00:30' }], 7],
    ['equal, but of last week', [{ ...stored, create_time: '2024-04-24 09:00:00' }], 'unclear'],
    [
      'recent, but with another reason',
      [{ ...stored, reason: '探亲', create_time: '2024-05-01 09:00:00' }],
      'unclear',
    ],
    ['another one of last week', [{ ...stored, days: 3, create_time: '2024-04-24 09:00:00' }], 'absent'],
  ])('%s', (_, rows, expected) => {
    const found = lostRow(rows, sent, { what: 'leave', at })
    expect(typeof found === 'object' ? found.answer.id : found).toBe(expected)
  })
})
