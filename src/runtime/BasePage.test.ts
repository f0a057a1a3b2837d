import { afterEach, expect, it, vi } from 'vitest'
import { eq, type Query, type Response, type Row } from '../backend/records'
import type { Services } from '../backend/services'
import { NavParams, type ScreenClass } from '../ui/Screen'
import type { BasePage } from './BasePage'
import { date, input, select, text, user } from './columns'
import { detail, plainAdd, plainList, processAdd, processList } from './kinds'
import type { ExecutorInfo } from './metadata'

const columns = {
  kind: select('类型', ['甲', '乙'], { required: true }),
  place: input('位置'),
  day: date('日期'),
  contact: user('联系人'),
  state: text('状态'),
}
const family = { title: '', service: 'srv_a', columns }

const user1 = { user_number: 'T1', user_disp: '王' }

/** A screen with a school that answers as the test wants, and notes what happened in `seen`. */
function open(
  Screen: ScreenClass,
  answer: (query: Query) => Promise<Response | undefined>,
  params: Row = {},
  { isKnown = true } = {},
) {
  const seen: unknown[] = []
  const asked: Query[] = []
  const ask = (query: Query) => (asked.push(query), answer(query))
  const app = {
    api: {
      select: ask,
      post: ask,
      confirm: async (question: string) => !!seen.push(question),
      presentToast: (said?: string) => said && seen.push(said),
      nativeOpenPage: async (name: string, { previousPage: _, ...given }: Row) =>
        void seen.push([name, given]),
    },
    stage: {
      alert: async ({ message }: Row) => void seen.push(message),
      whileLoading: (work: unknown) => work,
    },
    users: {
      user: isKnown ? user1 : undefined,
      getSysUserInfo: async () => (app.users.user = user1),
    },
    permissions: { may: () => true },
    login: { getSchool: async () => undefined },
  }
  const screen = new Screen(app as unknown as Services, new NavParams(params)) as BasePage
  screen.close = async () => void seen.push('closed')
  screen.ionViewDidLoad()
  screen.ionViewWillEnter()
  return { screen, asked, seen }
}

const rows = (...ids: number[]): Response => ({ state: 'SUCCESS', data: ids.map((id) => ({ id })) })

afterEach(() => vi.restoreAllMocks())

it('shows the rows of the tab that was tapped last, in whatever order the answers come', async () => {
  const answers: Record<string, (answer: Response) => void> = {}
  const list = processList({ ...family, filters: ['kind', 'place'], card: { head: 'place' }, detail: 'x' })
  const { screen, asked } = open(list, ({ proc_data_type = 'first' }) => {
    return new Promise((resolve) => (answers[proc_data_type] = resolve))
  })
  screen.fieldMap.place!.value = '楼'
  const taps = [screen.onActionClick('mine'), screen.onActionClick('toApprovedByMe')]
  answers.wait!(rows(2))
  answers.mine!(rows(1))
  answers.first!(rows(0))
  await Promise.all(taps)
  expect(screen.lists.results!.rows).toEqual([{ id: 2 }])
  expect(asked.at(-1)).toMatchObject({
    serviceName: 'srv_a_select',
    condition: [{ colName: 'place', ruleType: '[like]', value: '楼' }],
    page: { pageNo: 1, rownumber: 10 },
    order: [{ colName: 'create_time', orderType: 'desc' }],
  })
})

it("reads rows of the user's own once it is known who that is", async () => {
  const list = plainList({
    ...family,
    filters: ['place'],
    where: [({ user }) => eq('user_number', user.user_number)],
    card: { head: 'place' },
  })
  const { screen, asked } = open(list, async () => rows(1), {}, { isKnown: false })
  await vi.waitUntil(() => screen.lists.results!.rows.length)
  expect(asked.map(({ condition }) => condition)).toEqual([[eq('user_number', 'T1')]])
})

it('brings the lines of each order to its row', async () => {
  const list = plainList({
    ...family,
    card: { head: 'place' },
    results: { children: { service: 'srv_line', key: 'order_no' } },
  })
  const { screen } = open(list, async ({ serviceName, condition }) => {
    const order_no = condition?.[0]?.value
    if (serviceName === 'srv_line_select') return { data: [{ name: `line of ${order_no}` }] }
    return { data: [{ order_no: 'A' }, { order_no: 'B' }, {}] }
  })
  await vi.waitUntil(() => screen.lists.results!.rows[1]?.subCh)
  expect(screen.lists.results!.rows.map(({ subCh }) => subCh?.[0].name)).toEqual([
    'line of A',
    'line of B',
    undefined,
  ])
})

it.each<[Response | undefined, number[]]>([
  [{ state: 'SUCCESS' }, [1, 3]],
  [{ resultCode: 'SUCCESS' }, [1, 3]],
  [{ state: 'FAILURE' }, [1, 2, 3]],
  [undefined, [1, 2, 3]],
])('a row that is deleted, answered with %j, leaves %j', async (answer, left) => {
  const executor: ExecutorInfo = {
    service: 'srv_a',
    queryMethod: 'commonDelete',
    conditionList: [({ item }) => eq('id', item.id)],
  }
  const list = plainList({
    ...family,
    card: { head: 'place' },
    more: { actionInfos: { remove: { place: 'row', executor, then: 'drop' } } },
  })
  const { screen, asked } = open(list, async ({ queryMethod }) =>
    queryMethod === 'commonDelete' ? answer : rows(1, 2, 3),
  )
  const { results } = screen.lists
  await vi.waitUntil(() => results!.rows.length)
  await screen.onActionClick('remove', results!.rows[1])
  expect(asked.at(-1)!.condition).toEqual([eq('id', 2)])
  expect(results!.rows.map(({ id }) => id)).toEqual(left)
})

it.each([
  ['待提交', 'edit'],
  ['草稿', 'detail'],
])('an application in state %s opens on the screen "%s"', async (proc_state, expected) => {
  const list = processList({ ...family, card: { head: 'place' }, detail: 'detail', update: 'edit' })
  const { screen, seen } = open(list, async () => rows())
  await screen.openRow('results', { proc_state })
  expect(seen).toEqual([[expected, { proc_state }]])
})

const fields = ['kind', 'place', 'day', 'contact'] as const

it('starts a process with stored values, and makes way for its progress', async () => {
  const add = processAdd({
    ...family,
    fields: [...fields],
    process: 'proc-a',
    apply: '申请',
    prefill: ({ user }) => ({ contact: user }),
  })
  const { screen, asked, seen } = open(add, async ({ queryMethod }) => {
    return queryMethod === 'startProc'
      ? { state: 'SUCCESS', resultMessage: '已提交', proc_instance_no: 'P1', biz_no: 'B1' }
      : rows()
  })
  await screen.onActionClick('apply')
  expect(seen.splice(0)).toEqual(['请检查输入！'])

  screen.fieldMap.kind!.value = '甲'
  screen.fieldMap.day!.value = '2019-05-10T09:30:00.000Z'
  expect(screen.fieldMap.contact!.getDispValue()).toBe('王')
  await screen.onActionClick('apply')
  expect(asked.at(-1)).toMatchObject({
    serviceName: 'srv_a',
    queryMethod: 'startProc',
    proc_name: 'proc-a',
    data: { kind: '甲', day: '2019-05-10', contact: 'T1' },
  })
  expect(seen).toEqual(['已提交', ['ProcDetailPage', { proc_instance_no: 'P1', biz_no: 'B1' }], 'closed'])
})

it.each<[Response | undefined, string[]]>([
  [{ state: 'SUCCESS' }, ['添加成功!', 'closed']],
  [{ state: 'SUCCESS', resultMessage: '好' }, ['好', 'closed']],
  [{ state: 'FAILURE', resultMessage: '位置不存在' }, ['位置不存在']],
  [{ state: 'FAILURE' }, ['操作失败']],
  [undefined, ['没有收到答复，请先查看是否已经提交']],
])('a form answered with %j: %j', async (answer, expected) => {
  const add = plainAdd({ ...family, fields: [...fields], apply: '提交', completeTip: '添加成功!' })
  const { screen, seen } = open(add, async ({ queryMethod }) =>
    queryMethod === 'commonAdd' ? answer : rows(),
  )
  screen.fieldMap.kind!.value = '甲'
  await screen.onActionClick('apply')
  expect(seen).toEqual(expected)
  expect(screen.fieldMap.kind!.value).toBe('甲')
})

it.each([
  [{}, undefined],
  [{ id: 7 }, eq('id', 7)],
  [{ id: 7, proc_instance_no: 'P1' }, eq('proc_instance_no', 'P1')],
])('opened with %j, a detail reads by %j', (params, condition) => {
  const { asked } = open(detail({ ...family, fields: ['place'] }), async () => rows(7), params)
  const read = asked.find(({ queryMethod }) => queryMethod === 'selectOne')
  expect(read?.condition).toEqual(condition && [condition])
})

it.each<[Partial<ExecutorInfo>, boolean]>([
  [{ queryMethod: 'commonUpdate' }, false],
  [{ queryMethod: 'commonDelete' }, false],
  [{ queryMethod: 'commonUpdate', conditionList: [() => eq('id', undefined)] }, false],
  [{ queryMethod: 'commonUpdate', permitConditionLess: true }, true],
  [{ queryMethod: 'commonDelete', conditionList: [() => eq('id', 3)] }, true],
])('a change that could touch every row is not sent: %j', async (change, isSent) => {
  const executor: ExecutorInfo = {
    service: 'srv_a',
    queryMethod: 'commonUpdate',
    values: () => ({ a: 1 }),
    ...change,
  }
  const more = { actionInfos: { act: { executor } } }
  const { screen, asked } = open(detail({ ...family, fields: [], more }), async () => rows())
  await screen.onActionClick('act')
  expect(asked.some(({ serviceName }) => serviceName === 'srv_a')).toBe(isSent)
})

it('writes the lines of a form with their parent, and takes from it what the server makes', async () => {
  const line: ExecutorInfo = {
    service: 'srv_line',
    queryMethod: 'commonAdd',
    itemsExpr: () => [{ name: '笔' }, { name: '纸' }],
    values: ({ item }) => item,
    depend_keys: [{ type: 'column', depend_key: 'order_no', add_col: 'order_no' }],
  }
  const executor: ExecutorInfo = {
    service: 'srv_a',
    queryMethod: 'commonAdd',
    values: () => ({ a: 1 }),
    subexecutors: [line],
  }
  const more = { actionInfos: { act: { executor } } }
  const { screen, asked } = open(detail({ ...family, fields: [], more }), async () => rows())
  await screen.onActionClick('act')
  expect(asked.at(-1)?.data).toMatchObject([
    {
      a: 1,
      child_data_list: [
        { serviceName: 'srv_line', interfaceName: 'add', data: [{ name: '笔' }, { name: '纸' }] },
      ],
    },
  ])
})
