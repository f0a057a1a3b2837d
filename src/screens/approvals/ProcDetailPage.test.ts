import { expect, it } from 'vitest'
import { fakeApp, hold, refusal, rows } from '../../testing/fakeApp'
import { ProcDetailPage } from './ProcDetailPage'

const record = { step_no: 0, proc_result: 'init' }
const history = rows(record)
const chart = { ...rows({ step_no: 0, node_name: '申请' }), resultMessage: '查询成功' }

it.each([
  ['both answered', chart, history, ['list', 'list']],
  ['a refused chart', refusal('无权查看'), history, ['catch', 'list']],
  ['a slow chart', hold, history, ['loading', 'list']],
  ['a lost history', chart, undefined, ['catch', 'catch']],
  ['a refused history', chart, refusal('请重新登录'), ['catch', 'catch']],
] as const)(
  'with %s, the chart and the history each show their data, a loading indicator or an error',
  async (_, chart, history, expected) => {
    const { open, toasts } = fakeApp({
      answer: { srv_flow_chart_select: chart, srv_proc_record_service_select: history },
    })
    const screen = await open(ProcDetailPage, { proc_instance_no: 'P1', biz_no: 'B1' })
    expect([screen.chart.status, screen.records.status]).toEqual(expected)
    expect(screen.records.value).toEqual(expected[1] === 'list' ? [record] : undefined)
    expect(toasts).not.toContain('查询成功')
  },
)

it('one retry reads both the history and the chart, and the list of current approvers has its own', async () => {
  const [records, handlers] = [
    [undefined, history],
    [undefined, refusal('无权查看'), rows({ user_number: 'T2' })],
  ]
  const { open } = fakeApp({
    answer: {
      srv_flow_chart_select: chart,
      srv_proc_record_service_select: () => records.shift(),
      srv_sys_proc_node_user_select: () => handlers.shift(),
    },
  })
  const screen = await open(ProcDetailPage, { proc_instance_no: 'P1', biz_no: 'B1' })
  await screen.records.retry()
  expect([screen.chart.status, screen.records.status, screen.handlers.status]).toEqual([
    'list',
    'list',
    'catch',
  ])
  await screen.handlers.retry()
  expect(screen.handlers.value).toEqual(['T2;'])
})

it.each([
  ['B1', true],
  [undefined, false],
  [null, false],
])('with the business number %s, reads the process instance: %s', async (biz_no, isRead) => {
  const { open, asked } = fakeApp()
  await open(ProcDetailPage, { proc_instance_no: 'P1', biz_no })
  expect(asked.some(({ serviceName }) => serviceName === 'srv_proc_instance_service_select')).toBe(isRead)
})
