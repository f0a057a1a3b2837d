import { expect, it } from 'vitest'
import { fakeApp, rows } from '../testing/fakeApp'
import type { Query, Response, Row } from './records'
import { ProcServ } from './workflow'

function procServ(answer?: Response) {
  const { app, asked, seen } = fakeApp({ answer: () => answer })
  return { proc: new ProcServ(app), sent: asked, said: seen }
}

const started: Response = {
  state: 'SUCCESS',
  resultMessage: '提交成功',
  proc_instance_no: 'P2',
  biz_no: 'B2',
}
const query: Query = { serviceName: 'srv_oa_business_trip', queryMethod: 'startProc', data: { days: 2 } }
const trip = { entered: 'two days', comparable: { days: 2 } }

it('keeps the proc_instance_no and biz_no of a process that it started', async () => {
  const { proc, sent, said } = procServ(started)
  proc.instanceInfo = { proc_name: 'proc-of-the-instance' }
  expect(await proc.runProcAdd(query, trip, 'proc-oa-business-trip')).toEqual(started)
  expect(sent[0]).toMatchObject({
    interfaceName: 'add',
    proc_name: 'proc-oa-business-trip',
    data: { days: 2 },
  })
  expect([proc.proc_instance_no, proc.biz_no, said]).toEqual(['P2', 'B2', ['提交成功']])
})

it('resubmits an application to its own process, and starts no new one', async () => {
  const { proc, sent } = procServ(started)
  Object.assign(proc, {
    proc_instance_no: 'P1',
    biz_no: 'B1',
    instanceInfo: { proc_name: 'proc-oa-business-trip', step_no: -1 },
  })
  await proc.runProcAdd(query, trip, undefined, { proc_instance_no: 'P1', biz_no: 'B1' })
  expect(sent[0]).toMatchObject({
    proc_name: 'proc-oa-business-trip',
    proc_instance_no: 'P1',
    data: { days: 2, biz_no: 'B1' },
  })
  expect([proc.proc_instance_no, proc.biz_no]).toEqual(['P1', 'B1'])
})

it.each([
  ['is not sent again from the same form', { round: 1, step_no: -1 }, { round: 1, step_no: -1 }, 1],
  ['is not sent again from an outdated list', { round: 1, step_no: -1 }, { round: 1, step_no: 3 }, 1],
  [
    'is sent again if the application has been returned once more',
    { round: 1, step_no: -1 },
    { round: 2, step_no: -1 },
    2,
  ],
  [
    'is sent again if the application was with an approver at the first try, and was returned later',
    { round: 2, step_no: 1 },
    { round: 2, step_no: -1 },
    2,
  ],
])('a resubmission without a response %s', async (_, first, place, submissions) => {
  const later = { round: 2, step_no: -1 }
  let isLost = true
  const { app, asked } = fakeApp({
    answer: ({ queryMethod }) => (isLost ? undefined : queryMethod === 'startProc' ? started : rows(later)),
  })
  const handIn = (instanceInfo: object) =>
    Object.assign(new ProcServ(app), { proc_instance_no: 'P1', biz_no: 'B1', instanceInfo }).runProcAdd(
      query,
      trip,
      undefined,
      { proc_instance_no: 'P1', biz_no: 'B1' },
    )
  await handIn(first)
  await handIn(first) // sends nothing: the server can't tell yet whether the first try has arrived
  isLost = false
  expect(await handIn(place)).toMatchObject({ state: 'SUCCESS' })
  expect(asked.filter(({ queryMethod }) => queryMethod === 'startProc')).toHaveLength(submissions)
})

it.each([
  [{ state: 'FAILURE', resultMessage: '余额不足', proc_instance_no: 'P2' } as const, '余额不足'],
  [{ state: 'FAILURE' } as const, '操作失败'],
  [undefined, '没有收到答复，请先查看申请是否已经提交'],
])('returns undefined and tells the user why if the answer to a start is %j', async (answer, text) => {
  const { proc, said } = procServ(answer)
  expect(await proc.runProcAdd(query, trip)).toBeUndefined()
  expect([proc.proc_instance_no, said]).toEqual(['', [text]])
})

it('searches for an application without a response by its own content, not by that of the next one', async () => {
  const stored: Row[] = []
  const losses = ['answer', 'search', '', '', 'request'] // one for each request
  const { app, seen } = fakeApp({
    answer: ({ queryMethod, data }) => {
      const lost = losses.shift()
      if (queryMethod !== 'startProc') return lost ? undefined : rows(...stored)
      const proc_instance_no = `P${stored.length}`
      if (lost !== 'request')
        stored.push({ ...data, proc_instance_no, create_time: new Date().toISOString() })
      return lost ? undefined : { ...started, proc_instance_no }
    },
  })
  for (const place of ['一楼', '二楼', '一楼']) {
    const data = { place }
    await new ProcServ(app).runProcAdd({ ...query, data }, { entered: data, comparable: data })
  }
  expect(seen).toEqual([
    '没有收到答复，请先查看申请是否已经提交',
    expect.stringContaining('的提交已经成功'),
    '提交成功',
    '没有收到答复，请稍候再试',
  ])
})

it.each<[string, Response | undefined, object, boolean]>([
  ['is up to date after a read', { data: [{ step_no: 6 }] }, { step_no: 5 }, false],
  ['is stale if there was no response', undefined, {}, true],
  ['is stale after a refusal', { state: 'FAILURE' }, {}, true],
  ['is stale if the process had a row before and has none now', { data: [] }, { step_no: 5 }, true],
  ['is not stale if the process never had a row, so that the approver can decide', { data: [] }, {}, false],
])('the step %s', async (_, answer, instanceInfo, isStepStale) => {
  const { proc } = procServ(answer)
  Object.assign(proc, { proc_instance_no: 'P1', biz_no: 'B1', instanceInfo })
  await proc.loadProcIsReadOrWrite()
  expect(proc.isStepStale).toBe(isStepStale)
})

it('reads the data of another process by its numbers, and sends nothing without them', async () => {
  const { proc, sent } = procServ({ data: [{ step_no: 2 }] })
  await proc.loadProcAllData('', '')
  expect(sent).toEqual([])
  await proc.loadProcAllData('P2', 'B2')
  expect(sent.map(({ condition }) => condition![0]!.value)).toEqual(Array(5).fill('P2'))
  expect([proc.instanceInfo, proc.procNodeList]).toEqual([{ step_no: 2 }, [{ step_no: 2 }]])
})

it('reads the record of a step from the last service defined for it, and sends nothing without a key', async () => {
  const data = ['srv_old', 'srv_new'].map((biz_add_service) => ({ step_no: '2', biz_add_service }))
  const { proc, sent } = procServ({ data })
  await proc.loadProcNodeListData()
  await proc.loadProcNodeEngineListData()
  proc.instanceInfo = { proc_name: 'proc-a' }
  await proc.loadProcNodeEngineListData()
  await proc.loadProcNodeEngineBaseInfo(3, 'B1')
  await proc.loadProcNodeEngineBaseInfo(2, 'B1')
  expect(sent.map(({ serviceName }) => serviceName)).toEqual([
    'srv_proc_engine_service_select',
    'srv_new_select',
  ])
})
