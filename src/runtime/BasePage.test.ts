import { afterEach, describe, expect, it, vi } from 'vitest'
import * as declare from '.'
import { checked, date, hidden, input, readonly, select, sent, text, unsent, user } from '.'
import {
  entry,
  lines,
  parts,
  plainAdd,
  plainDetail,
  plainList,
  processAdd,
  processDetail,
  processList,
} from '.'
import { asc, contains, eq, type Response, type Row } from '../backend/records'
import { fakeApp, hold, refusal, rows, settled, teacher } from '../testing/fakeApp'
import { isDisabled } from './actions'
import type { ExecutorInfo } from './metadata'

const columns = {
  kind: select('类型', ['甲', { value: '2', disp: '乙' }], { required: true }),
  place: input('位置'),
  day: date('日期'),
  contact: user('联系人'),
  order_no: text('单号'),
}
const family = { title: '', service: 'srv_a', columns }
const list = { ...family, card: { head: 'place' } } as const
const form = { ...family, fields: ['kind', 'place', 'day', 'contact'], apply: '提交' } as const

const ids = (...numbers: number[]) => rows(...numbers.map((id) => ({ id })))
const success: Response = { state: 'SUCCESS' }
const unanswered = '没有收到答复，请先查看是否已经提交'

afterEach(() => vi.unstubAllEnvs())

it.each([
  ['reports the missing answer', undefined, ['没有收到答复，请稍候再试'], 0, false],
  ['sends the form', rows({ service_interface_name: 'srv_a_add' }), [], 1, false],
  ['refuses the write', rows({ service_interface_name: 'srv_b_add' }), ['您没有权限进行此操作'], 0, true],
])('a submit button reads unknown permissions first, and then %s', async (_, rights, told, sent, isOff) => {
  const { app, open, written, toasts } = fakeApp({
    answer: { srv_user_service_select: rights, srv_a: success },
  })
  app.permissions.servicePermissions.forget()
  const screen = await open(plainAdd({ ...form, fields: ['place'] }))
  screen.field('place').value = '楼'
  await screen.onActionClick('apply')
  expect([toasts, written('srv_a').length, isDisabled(screen, 'apply')]).toEqual([told, sent, isOff])
})

describe('a list', () => {
  it('shows the rows of the tab that was tapped last, even if the answers arrive in another order', async () => {
    const { open, asked, held } = fakeApp({ answer: () => hold })
    const screen = await open(processList({ ...list, filters: ['kind', 'place'] }))
    screen.field('place').value = '楼'
    void screen.onActionClick('mine')
    void screen.onActionClick('toApprovedByMe')
    await settled()
    for (const turn of [2, 1, 0]) await held[turn]!.release(ids(turn))
    expect(screen.list!.rows).toEqual([{ id: 2 }])
    expect(asked.map(({ proc_data_type }) => proc_data_type)).toEqual([undefined, 'mine', 'wait'])
    expect(asked.at(-1)).toMatchObject({
      serviceName: 'srv_a_select',
      condition: [{ colName: 'place', ruleType: '[like]', value: '楼' }],
      page: { pageNo: 1, rownumber: 10 },
      order: [{ colName: 'create_time', orderType: 'desc' }],
    })
  })

  it.each([
    [false, [['srv_b_select', []]]],
    [
      true,
      [
        ['srv_a_select', [eq('kind', '甲'), eq('place', '楼')]],
        ['srv_b_select', []],
      ],
    ],
  ])('reads the visible tab, or all tabs with readsAllTabs (%s)', async (readsAllTabs, expected) => {
    const { open, asked } = fakeApp()
    const other = declare.rows({ service: 'srv_b', columns: { name: text() }, card: { head: 'name' } })
    await open(
      plainList({
        ...list,
        where: [eq('kind', '甲')],
        tabs: { near: { label: '近', where: [eq('place', '楼')] }, other: { label: '他', rows: other } },
        startTab: 'other',
        readsAllTabs,
      }),
    )
    expect(asked.map(({ serviceName, condition }) => [serviceName, condition])).toEqual(expected)
  })

  it("reads the user's rows only after the account, and leaves out optional conditions without a value", async () => {
    const { open, asked } = fakeApp({
      user: null,
      answer: { userService_select: rows({ user_number: 'T1' }) },
    })
    await open(
      plainList({
        ...list,
        where: [
          ({ user }) => eq('create_user', user.user_number),
          { optional: ({ params }) => eq('kind', params.kind) },
        ],
      }),
    )
    expect(asked.at(-1)).toMatchObject({ serviceName: 'srv_a_select', condition: [eq('create_user', 'T1')] })
  })

  it('stores child rows in their own parent row, and runs `then` when all reads have ended', async () => {
    const orders = rows({ order_no: 'A' }, { order_no: 'B' }, {})
    const { open, held, asked } = fakeApp({ answer: { srv_a_select: orders, srv_line_select: () => hold } })
    const then = vi.fn()
    const children = { service: 'srv_line', by: { no: 'order_no' as const }, orders: [asc('id')], then }
    const screen = await open(plainList({ ...list, children }))
    const [a, b, none] = screen.list!.rows
    await held[1]!.release(rows({ name: 'of B' }))
    expect(then).not.toHaveBeenCalled()
    await held[0]!.release()
    expect(then).toHaveBeenCalledOnce()
    expect(asked.slice(1)).toMatchObject([{ condition: [eq('no', 'A')], order: [asc('id')] }, {}])
    expect([a!.subCh, b!.subCh, none!.subCh]).toEqual([[], [{ name: 'of B' }], []])
    expect([a!, b!].map((row) => screen.children.of(row)?.status)).toEqual(['catch', 'list'])

    void screen.children.of(a!)!.retry()
    await settled()
    await held[2]!.release(rows({ name: 'of A' }))
    expect([a!.subCh, then.mock.calls.length]).toEqual([[{ name: 'of A' }], 2])
  })

  it('shows the child rows of a changed row until they have been read again', async () => {
    const orders = [
      { order_no: 'A', left: 60 },
      { order_no: 'A', left: 59 },
    ]
    const { open, held } = fakeApp({
      answer: { srv_a_select: () => rows(orders.shift()!), srv_line_select: () => hold },
    })
    const children = { service: 'srv_line', by: { no: 'order_no' as const } }
    const screen = await open(plainList({ ...list, children }))
    const shown = () => screen.list!.rows.map(({ left, subCh }) => [left, subCh])
    await held[0]!.release(rows({ name: 'old' }))
    await screen.refreshPage()
    expect(shown()).toEqual([[59, [{ name: 'old' }]]])
    await held[1]!.release(rows({ name: 'new' }))
    expect(shown()).toEqual([[59, [{ name: 'new' }]]])
  })

  it.each([
    ['an unchanged', 60],
    ['a changed', 59],
  ])('knows that %s row had no child rows while they are read again', async (_, left) => {
    const orders = [
      { order_no: 'A', left: 60 },
      { order_no: 'A', left },
    ]
    const { open, held } = fakeApp({
      answer: { srv_a_select: () => rows(orders.shift()!), srv_line_select: () => hold },
    })
    const children = { service: 'srv_line', by: { no: 'order_no' as const } }
    const screen = await open(plainList({ ...list, children }))
    const isKnown = () => screen.children.of(screen.list!.rows[0]!)!.isKnown
    expect(isKnown()).toBe(false)
    await held[0]!.release(rows())
    await screen.refreshPage()
    expect([held.length, isKnown()]).toEqual([2, true])
  })

  it.each([
    [undefined, 12],
    [3, 3],
  ])('reads all child rows, or only one page if a page size is set (%s)', async (pageSize, count) => {
    const lines = Array.from({ length: 12 }, (_, id) => ({ id }))
    const { open } = fakeApp({
      answer: {
        srv_a_select: rows({ order_no: 'A' }),
        srv_line_select({ page }) {
          const { pageNo, rownumber } = page!
          return { data: lines.slice((pageNo - 1) * rownumber, pageNo * rownumber), page: { total: 12 } }
        },
      },
    })
    const children = { service: 'srv_line', by: { no: 'order_no' as const }, pageSize }
    const screen = await open(plainList({ ...list, children }))
    expect(screen.list!.rows[0]!.subCh).toHaveLength(count)
  })

  it.each<[Response | undefined, ExecutorInfo['successBy'], number[]]>([
    [success, undefined, [1, 3]],
    [{ resultCode: 'SUCCESS' }, undefined, [1, 3]],
    [{ state: 'FAILURE', resultCode: 'SUCCESS' }, undefined, [1, 2, 3]],
    [success, 'resultCode', [1, 2, 3]],
    [undefined, undefined, [1, 2, 3]],
  ])('after a delete answered with %j (successBy: %s) shows the rows %j', async (answer, successBy, left) => {
    const { open, asked } = fakeApp({ answer: { srv_a_select: ids(1, 2, 3), srv_a: () => answer } })
    const remove = {
      place: 'row',
      then: 'drop',
      executor: { service: 'srv_a', queryMethod: 'commonDelete', successBy },
    } as const
    const screen = await open(
      plainList({
        ...list,
        actions: {
          remove: {
            ...remove,
            executor: { ...remove.executor, conditionList: [({ item }) => eq('id', item.id)] },
          },
        },
      }),
    )
    await screen.onActionClick('remove', screen.list!.rows[1])
    expect(asked[1]!.condition).toEqual([eq('id', 2)])
    expect(screen.list!.rows.map(({ id }) => id)).toEqual(left)
    expect(asked.length).toBe(answer ? 2 : 3) // without an answer, the list is read again
  })

  it.each([
    ['待提交', 'edit'],
    ['草稿', 'detail'],
  ])('opens an application in state %s on the screen "%s"', async (proc_state, expected) => {
    const { open, seen } = fakeApp()
    const screen = await open(processList({ ...list, detail: 'detail', update: 'edit' }))
    await screen.openRow({ proc_state })
    expect(seen).toEqual([[expected, { proc_state }]])
  })

  it('closes the filter form on pull-to-refresh, and reads the choices again only if they are missing', async () => {
    let lost = 1
    const { open, asked } = fakeApp({
      answer: { srv_user_disp_select: () => (lost-- > 0 ? undefined : ids(1)) },
    })
    const screen = await open(plainList({ ...list, filters: ['contact'] }))
    await screen.onActionClick('filter')
    await screen.refreshLoaders()
    await screen.refreshLoaders()
    expect(screen.showFilter).toBe(false)
    expect(asked.filter(({ serviceName }) => serviceName === 'srv_user_disp_select')).toHaveLength(2)
  })

  it("searches for a filter's text without the blank that keyboards add to a word", async () => {
    const { open, asked } = fakeApp()
    const screen = await open(plainList({ ...list, filters: ['place'] }))
    screen.field('place').value = 'Hall A '
    await screen.onActionClick('reload')
    expect(asked.at(-1)!.condition).toEqual([contains('place', 'Hall A')])
  })

  it('keeps the filter form open while the rows reload, and searches if it closes with other values', async () => {
    const { open, asked } = fakeApp()
    const screen = await open(plainList({ ...list, filters: ['place'] }))
    await screen.onActionClick('filter')
    screen.field('place').value = 'A'
    await screen.refreshPage()
    expect(screen.showFilter).toBe(true)

    screen.field('place').value = '' // the rows were read with "A"
    const before = asked.length
    await screen.onActionClick('filter')
    expect([screen.showFilter, asked.length]).toEqual([false, before + 1])
  })

  it('applies changed filters and shows them, even if the form is closed without a search', async () => {
    const { open, asked } = fakeApp()
    const screen = await open(plainList({ ...list, filters: ['contact', ['place', hidden]] }))
    Object.assign(screen.filters, { place: 'A' })
    await screen.onActionClick('filter')
    screen.field('contact').value = 'T1'
    await screen.onActionClick('filter')
    expect(screen.filtersInForce.map(({ info }) => info.name)).toEqual(['contact'])
    expect(asked.at(-1)!.condition).toEqual([
      eq('contact', 'T1'),
      { colName: 'place', ruleType: '[like]', value: 'A' },
    ])

    const before = asked.length
    await screen.onActionClick('filter')
    await screen.onActionClick('filter')
    expect([screen.showFilter, asked.length]).toEqual([false, before])
  })

  it('shows no rows of the last search if the new one gets no response', async () => {
    const answers = [ids(1, 2), undefined]
    const { open } = fakeApp({ answer: { srv_a_select: () => answers.shift() } })
    const screen = await open(plainList(list))
    await screen.refreshLoader()
    expect([screen.list!.rows, screen.list!.status]).toEqual([[], 'catch'])
  })

  it('says why the school refuses its rows, but not why it refuses a lookup', async () => {
    const lookups = { people: { service: 'srv_people' } }
    const { open, toasts } = fakeApp({
      answer: { srv_a_select: refusal('服务未开通'), srv_people_select: refusal('无权限') },
    })
    const screen = await open(plainList({ ...list, lookups }))
    expect([screen.list!.status, toasts]).toEqual(['catch', ['服务未开通']])
  })

  it('listens to events until it closes', async () => {
    const { open, app } = fakeApp()
    const [toNotice, onClose] = [vi.fn(), vi.fn()]
    const screen = await open(plainList({ ...list, on: { toNotice }, onClose }))
    app.events.publish('toNotice')
    await screen.close()
    app.events.publish('toNotice')
    expect([toNotice.mock.calls.length, onClose.mock.calls.length]).toEqual([1, 1])
  })
})

describe('an add form', () => {
  it('sends codes, not texts, and starts a new process even if it was opened from another one', async () => {
    const started = { ...success, resultMessage: '已提交', proc_instance_no: 'P1', biz_no: 'B1' }
    const { open, asked, seen } = fakeApp({ answer: { srv_a: started } })
    const add = processAdd({ ...form, process: 'proc-a', prefill: { contact: ({ user }) => user } })
    const screen = await open(add, { proc_instance_no: 'P0', biz_no: 'B0' })
    await screen.onActionClick('apply')
    expect(seen.splice(0)).toEqual(['请检查输入！'])

    screen.field('kind').value = '2'
    screen.field('day').value = '2019-05-10T09:30:00.000Z'
    expect(['kind', 'contact'].map((name) => screen.field(name).getDispValue())).toEqual(['乙', '王'])
    await Promise.all([screen.onActionClick('apply'), screen.onActionClick('apply')])
    expect(asked.filter(({ serviceName }) => serviceName === 'srv_a')).toEqual([
      {
        serviceName: 'srv_a',
        interfaceName: 'add',
        queryMethod: 'startProc',
        proc_name: 'proc-a',
        condition: [],
        data: { kind: '2', day: '2019-05-10', contact: 'T1' },
      },
    ])
    expect(seen).toEqual(['已提交', ['ProcDetailPage', { proc_instance_no: 'P1', biz_no: 'B1' }], 'closed'])
  })

  it.each<[Response | undefined, string[]]>([
    [success, ['添加成功!', 'closed']],
    [{ ...success, resultMessage: '好' }, ['好', 'closed']],
    [refusal('位置不存在'), ['位置不存在']],
    [{ state: 'FAILURE' }, ['操作失败']],
    [{}, [unanswered]],
    [undefined, [unanswered]],
  ])('reacts to the answer %j with %j', async (answer, expected) => {
    const { open, seen } = fakeApp({ answer: { srv_a: () => answer } })
    const screen = await open(plainAdd({ ...form, completeTip: '添加成功!', prefill: { kind: '甲' } }))
    await screen.onActionClick('apply')
    expect(seen).toEqual(expected)
    expect(screen.field('kind').value).toBe('甲')
  })

  it.each([
    ['datetime', '2019-05-11T04:00:00.000Z', '2019-05-11 04:00:00'],
    ['date', '2019-05-11T04:00:00.000Z', '2019-05-11'],
    ['time', undefined, undefined],
  ] as const)('prefills a %s with %s (the time at UTC+8) and sends %s', async (editor, value, sent) => {
    vi.setSystemTime('2019-05-10T20:00:00Z')
    const screen = await fakeApp().open(
      plainAdd({ ...form, fields: [['day', { editor, needDefault: true }]] }),
    )
    vi.useRealTimers()
    expect([screen.field('day').value, screen.field('day').serviceValue]).toEqual([value, sent])
  })

  it.each([
    ['datetime', '2019-05-11 04:00:00'],
    ['date', '2019-05-11'],
  ] as const)('sends a %s in the usual format if it was stored as digits only', async (editor, sent) => {
    const fields = [['day', { editor }]] as const
    const screen = await fakeApp().open(plainAdd({ ...form, fields, prefill: { day: '20190511040000' } }))
    expect(screen.field('day').serviceValue).toBe(sent)
  })

  it('fills in empty fields when the student row arrives, and keeps what the user has typed', async () => {
    const { open, app } = fakeApp()
    const screen = await open(
      plainAdd({
        ...form,
        prefill: { kind: ({ student }) => student.class_name, place: ({ student }) => student.room_name },
      }),
    )
    screen.field('place').value = 'typed'
    app.users.userStuInfo = { class_name: '甲', room_name: '301' }
    expect(screen.record).toEqual({ kind: '甲', place: 'typed' })
  })

  it('can be sent if the school refuses the student row, but not if the read of that row got no answer', async () => {
    let answer: Response | undefined = refusal('学生信息维护中')
    const { open, app, toasts, written } = fakeApp({
      user: { ...teacher, user_type: '2' },
      answer: { srv_stu_student_info_basic_one_select: () => answer, srv_a: success },
    })
    const prefill = { place: ({ student }: { student: Row }) => student.room_name }
    const screen = await open(plainAdd({ ...form, fields: ['place'], prefill }))
    screen.field('place').value = '楼'
    await screen.onActionClick('apply')
    expect(toasts[0]).toBe('学生信息维护中')
    expect([written('srv_a').length, app.users.userStuInfo]).toEqual([1, undefined])

    answer = undefined // no answer is not a refusal
    await screen.onActionClick('apply')
    expect([written('srv_a').length, toasts.at(-1)]).toEqual([1, '没有收到答复，请稍候再试'])
  })

  it.each([
    [[hidden], { kind: '', place: 'p' }],
    [[hidden, unsent], { place: 'p' }],
    [[{ onlyIf: () => false }], { place: 'p' }],
    [[hidden, checked], undefined],
  ])('with an empty required field marked %j sends %j', async (marks, expected) => {
    const { open, written } = fakeApp()
    const screen = await open(
      plainAdd({ ...form, fields: [['kind', ...marks], 'place'], prefill: { kind: '', place: 'p' } }),
    )
    await screen.onActionClick('apply')
    expect(written('srv_a')[0]).toEqual(expected)
  })

  it('runs the check and the question of its declaration, and stays open if `then` is empty', async () => {
    const { open, seen, written } = fakeApp()
    const screen = await open(
      plainAdd({
        ...form,
        prefill: { kind: '甲' },
        actions: { apply: { check: ({ record }) => !record.place && '哪里?', confirm: '确定?', then: [] } },
      }),
    )
    await screen.onActionClick('apply')
    screen.field('place').value = '楼'
    await screen.onActionClick('apply')
    expect(seen).toEqual(['哪里?', '确定?'])
    expect(written('srv_a')).toHaveLength(1)
  })

  it.each([
    ['is still sent if no question follows', undefined, 1],
    ['is not sent if a question follows, which would show on another screen', '确定?', 0],
  ])('that the user closes during the check %s', async (_, confirm, stored) => {
    const { open, seen, written } = fakeApp()
    const apply = { check: async () => undefined, confirm }
    const screen = await open(plainAdd({ ...form, prefill: { kind: '甲' }, actions: { apply } }))
    const tap = screen.onActionClick('apply')
    await screen.close()
    await tap
    expect(written('srv_a')).toHaveLength(stored)
    expect(seen).not.toContain('确定?')
  })

  it('collects line items, counts them in a computed field, and sends them in its own request', async () => {
    const line = { name: input('名称'), amount: input('金额') }
    const { open, written, seen } = fakeApp({
      replies: { modal: [{ name: '笔', amount: 2, extra: 1 }, undefined, { name: '纸' }] },
    })
    const add = plainAdd({
      ...form,
      fields: [['place', { computed: ({ ctrl }) => ctrl.lines?.length ?? 0 }]],
      actions: { apply: { then: [] } },
      lines: lines({
        service: 'srv_line',
        columns: line,
        valueList: ['name', 'amount'],
        by: { id: 'id' },
        entry: 'x',
        card: { head: 'name' },
      }),
    })
    const screen = await open(add)
    await screen.onActionClick('apply')
    for (let tap = 0; tap < 3; tap++) await screen.onActionClick('addchild')
    await screen.onActionClick('deleteDetailList', screen.lines![1])
    await screen.onActionClick('apply')
    const child = { serviceName: 'srv_line', interfaceName: 'add', data: [{ name: '笔', amount: 2 }] }
    expect(written('srv_a')).toEqual([
      { place: 0 },
      { place: 1, child_data_list: [expect.objectContaining(child)] },
    ])

    const entered = await open(entry({ title: '', columns: line, fields: ['name'], prefill: { name: '尺' } }))
    await entered.onActionClick('return')
    expect(seen.at(-1)).toEqual(['closed', { name: '尺' }])
  })

  it.each([
    ['with a slightly later time', '2019-05-10 09:34:00', 1],
    ['for another day', '2019-05-11 09:30:00', 1],
  ])('filled in again %s is not sent if the first try may have arrived', async (_, begin, sent) => {
    const { open, written } = fakeApp({
      answer: { srv_a: () => undefined, srv_a_select: () => undefined },
    })
    const add = processAdd({
      title: '',
      service: 'srv_a',
      columns: { begin: declare.datetime('开始') },
      process: 'proc-a',
      fields: ['begin'],
      apply: '申请',
    })
    for (const time of ['2019-05-10 09:30:00', begin]) {
      const screen = await open(add)
      screen.field('begin').value = time
      await screen.onActionClick('apply')
    }
    expect(written('srv_a')).toHaveLength(sent)
  })

  it('with isStoredOnce stays open but locked, and a further tap only runs `then` again', async () => {
    const { open, written } = fakeApp({ answer: { srv_a: { ...success, ids: [{ id: 9 }] } } })
    const followed: unknown[] = []
    const then = ({ answer }: { answer: Response }) => followed.push(answer.ids![0]!.id)
    const screen = await open(
      plainAdd({ ...form, fields: ['place'], actions: { apply: { isStoredOnce: true, then } } }),
    )
    screen.field('place').value = 'A'
    await screen.onActionClick('apply')
    await screen.onActionClick('apply')
    expect([written('srv_a'), followed, screen.field('place').isReadonly]).toEqual([
      [{ place: 'A' }],
      [9, 9],
      true,
    ])
  })
})

describe('a screen about one record', () => {
  it('requires a picture if the file group is empty, but not before the group is read', async () => {
    const { open, held } = fakeApp({
      answer: { srv_a_select: rows({ files: 'F1' }), srv_qvfile_service_select: hold },
    })
    const files = declare.pictures('附件', { rules: { required: true } })
    const edit = declare.plainUpdate({ ...family, columns: { files }, fields: ['files'], save: '保存' })
    const field = (await open(edit, { id: 1 })).field('files')
    expect([field.hasFiles, field.message]).toEqual([true, ''])
    await held[0]!.release(rows())
    expect([field.hasFiles, field.message]).toEqual([false, '附件: 必须选择'])
  })

  const application = processDetail({ ...family, fields: ['place'] })
  const part = plainDetail({ ...family, fields: ['place'] })
  it.each([
    [{}, 'an application', application, undefined],
    [{ id: 7 }, 'an application', application, eq('id', 7)],
    [{ id: 7, proc_instance_no: 'P1' }, 'an application', application, eq('proc_instance_no', 'P1')],
    [{ id: 7, proc_instance_no: 'P1' }, 'a part of an application', part, eq('id', 7)],
  ])('that is opened with %j reads %s by the right key', async (params, _, detail, condition) => {
    const { open, asked } = fakeApp()
    await open(detail, params)
    const read = asked.find(({ queryMethod }) => queryMethod === 'selectOne')
    expect(read?.condition).toEqual(condition && [condition])
  })

  it('reads its parts only after the record, with the key from that record', async () => {
    const { open, asked, held } = fakeApp({ answer: { srv_a_select: () => hold } })
    const below = parts({
      service: 'srv_line',
      columns: { no: text() },
      by: { no: 'order_no' },
      card: { head: 'no' },
    })
    await open(plainDetail({ ...family, fields: [], parts: below }), { id: 7, order_no: 'old' })
    expect(asked).toHaveLength(1)
    await held[0]!.release(rows({ id: 7, order_no: 'A' }))
    expect(asked[1]).toMatchObject({ serviceName: 'srv_line_select', condition: [eq('no', 'A')] })
  })

  it('still shows the row from the list if the read of the record fails, and reports the failure', async () => {
    const screen = await fakeApp({ answer: () => undefined }).open(part, { id: 7, place: '楼' })
    expect([screen.field('place').value, screen.recordStatus]).toEqual(['楼', 'catch'])
  })

  it('resubmits the process of its record, with the editable fields and those marked as sent', async () => {
    const record = {
      id: 7,
      proc_instance_no: 'P1',
      biz_no: 'B1',
      kind: '甲',
      place: '楼',
      day: '2019-05-10 00:00:00',
    }
    const { open, asked } = fakeApp({ answer: { srv_a_select: rows(record) } })
    const edit = declare.processUpdate({
      ...family,
      process: 'proc-a',
      fields: ['kind', ['place', readonly], ['day', readonly, sent]],
    })
    expect(isDisabled(await open(edit), 'updated')).toBe(true)
    await (await open(edit, { id: 7 })).onActionClick('updated')
    expect(asked.at(-1)!.proc_instance_no).toBe('P1')
    expect(asked.at(-1)!.data).toEqual({ biz_no: 'B1', kind: '甲', day: record.day })
  })

  it('cannot be saved before the record is read, because empty fields would overwrite it', async () => {
    const { open, held } = fakeApp({ answer: { srv_a_select: hold } })
    const screen = await open(declare.plainUpdate({ ...family, fields: ['kind'], save: '保存' }), { id: 7 })
    expect(isDisabled(screen, 'updated')).toBe(true)
    await held[0]!.release(rows({ id: 7, kind: '甲' }))
    expect(isDisabled(screen, 'updated')).toBe(false)
  })

  it('clears a field that a choice rules out, and restores it if the choice is changed back', async () => {
    const { open, written } = fakeApp({ answer: { srv_a_select: rows({ id: 7, kind: '1', place: '楼' }) } })
    const place = ['place', { onlyIf: ({ record }: { record: Row }) => record.kind === '1' }] as const
    const screen = await open(declare.plainUpdate({ ...family, fields: ['kind', place], save: '保存' }), {
      id: 7,
    })
    screen.field('kind').value = '2'
    await screen.onActionClick('updated')
    screen.field('kind').value = '1'
    await screen.onActionClick('updated')
    expect(written('srv_a')).toEqual([
      { kind: '2', place: null },
      { kind: '1', place: '楼' },
    ])
  })

  it('enables the approval button on pull-to-refresh if the process has reached the user meanwhile', async () => {
    const [rights, steps] = [
      ['no', 'yes'],
      [1, 5],
    ]
    const { open } = fakeApp({
      answer: {
        srv_a_select: rows({ id: 7 }),
        srv_to_be_done_select: () => ({ approval: rights.shift() }),
        srv_proc_instance_service_select: () => rows({ step_no: steps.shift() }),
      },
    })
    const screen = await open(processDetail({ ...family, fields: [] }), {
      proc_instance_no: 'P1',
      biz_no: 'B1',
    })
    expect(isDisabled(screen, 'approveLink')).toBe(true)
    await screen.refreshLoaders()
    expect([isDisabled(screen, 'approveLink'), screen.procServ.instanceInfo.step_no]).toEqual([false, 5])
  })

  describe.each([
    ['is opened without biz_no', { proc_instance_no: 'P1' }, 0],
    ['gets no answer to the first read of its process', { proc_instance_no: 'P1', biz_no: 'B1' }, 1],
  ])('that %s', (_, params, lostReads) => {
    const instance = { proc_name: 'proc-a', step_no: 3 }
    const school = (lost = lostReads) =>
      fakeApp({
        answer: {
          srv_a_select: rows({ id: 7, proc_instance_no: 'P1', biz_no: 'B1' }),
          srv_to_be_done_select: { approval: 'yes' },
          srv_proc_instance_service_select: () => (lost-- > 0 ? undefined : rows(instance)),
        },
      })

    it('knows the current step after pull-to-refresh', async () => {
      const screen = await school().open(processDetail({ ...family, fields: [] }), params)
      await screen.refreshLoaders()
      expect(screen.procServ.instanceInfo).toEqual(instance)
    })

    it('resubmits with the name and both numbers of its process', async () => {
      const { open, asked } = school()
      await (
        await open(declare.processUpdate({ ...family, process: 'proc-a', fields: [] }), params)
      ).onActionClick('updated')
      expect(asked.find(({ queryMethod }) => queryMethod === 'startProc')).toMatchObject({
        proc_name: 'proc-a',
        proc_instance_no: 'P1',
        data: { biz_no: 'B1' },
      })
    })
  })

  it.each<[Partial<ExecutorInfo<never>>, boolean]>([
    [{ queryMethod: 'commonUpdate' }, false],
    [{ queryMethod: 'commonDelete' }, false],
    [{ conditionList: [() => eq('id', undefined)] }, false],
    [{ permitConditionLess: true }, true],
    [{ queryMethod: 'commonDelete', conditionList: [eq('id', 3)] }, true],
  ])('refuses a change that could affect every row, unless that is permitted: %j', async (change, isSent) => {
    const { open, written, seen } = fakeApp()
    const executor = {
      service: 'srv_a',
      queryMethod: 'commonUpdate',
      values: () => ({ a: 1 }),
      ...change,
    } as const
    const screen = await open(plainDetail({ ...family, fields: [], actions: { act: { executor } } }))
    await screen.onActionClick('act')
    expect([written('srv_a').length, seen]).toEqual(isSent ? [1, []] : [0, ['禁止无条件修改操作！']])
  })

  it.each([
    [3, ['当前步骤不支持在app端审批,请在pc端进行审批.']],
    [
      4,
      [
        ['back to', 'list'],
        ['ApprovalPage', { proc_instance_no: 'P1' }],
      ],
    ],
  ])('refuses the approval link at step 3 and opens it at others (step %i)', async (step_no, expected) => {
    const { open, seen } = fakeApp({
      answer: {
        srv_to_be_done_select: { approval: 'yes' },
        srv_proc_instance_service_select: rows({ step_no }),
      },
    })
    const link = { procStepNotApproval: [3], closePage: ['list'] }
    const screen = await open(processDetail({ ...family, fields: [], actions: { approveLink: { link } } }), {
      proc_instance_no: 'P1',
      biz_no: 'B1',
    })
    await screen.onActionClick('approveLink')
    expect(seen).toMatchObject(expected)
  })
})

describe('an error in a declaration', () => {
  const slip = () => {
    throw new Error('slip')
  }
  const line: ExecutorInfo<never, string> = {
    service: 'srv_line',
    queryMethod: 'commonAdd',
    itemsExpr: () => [{ id: 1 }, {}, { id: 3 }],
    values: ({ item }) => (item.id ? item : slip()),
  }
  const add = plainAdd({
    ...form,
    fields: [],
    completeTip: '提交成功',
    actions: { apply: { executor: { subexecutors: [line] }, disableExpr: slip } },
  })

  it('is thrown in tests and in development', async () => {
    const screen = await fakeApp().open(add)
    await expect(screen.onActionClick('apply')).rejects.toThrow('slip')
    expect(() => isDisabled(screen, 'apply')).toThrow('slip')
  })

  it('stops the write, shows a message and disables the button in the built app', async () => {
    const { open, written, seen } = fakeApp()
    const screen = await open(add)
    vi.stubEnv('DEV', false)
    vi.useFakeTimers()
    await screen.onActionClick('apply')
    expect([written('srv_a'), seen, isDisabled(screen, 'apply')]).toEqual([[], ['操作失败'], true])
    expect(() => vi.runAllTimers()).toThrow('slip')
    vi.useRealTimers()
  })

  it('is thrown with the name of a field or an action that does not exist', async () => {
    const screen = await fakeApp().open(
      plainAdd({ ...form, fields: [], actions: { apply: { executor: { valueList: ['day'] } } } }),
    )
    await expect(screen.onActionClick('apply')).rejects.toThrow('no field "day"')
    expect(() => plainAdd({ ...form, actions: { aply: { confirm: '?' } } })).toThrow('aply')
  })

  // The real test is the type check: it fails if one of the expected errors is missing.
  it('is found by the compiler if the name of a column is misspelt', () => {
    const misspelt = () => [
      // @ts-expect-error: fields
      plainAdd({ ...form, fields: ['plcae'] }),
      // @ts-expect-error: prefill
      plainAdd({ ...form, prefill: { kind: '甲', plcae: '楼' } }),
      // @ts-expect-error: hidden
      plainAdd({ ...form, fields: [['day', { hidden: ({ record }) => !record.plcae }]] }),
      // @ts-expect-error: valueList
      plainAdd({ ...form, actions: { apply: { executor: { valueList: ['plcae'] } } } }),
      plainAdd({
        ...form,
        // @ts-expect-error: fieldsMap4Finder
        columns: { ...columns, contact: user('', { fieldsMap4Finder: { room: 'plcae' } }) },
      }),
      // @ts-expect-error: where
      plainList({ ...list, where: [({ params }) => eq('plcae', params.place)] }),
      // @ts-expect-error: an optional condition
      plainList({ ...list, where: [{ optional: ({ params }) => eq('plcae', params.place) }] }),
      // @ts-expect-error: order
      plainList({ ...list, orders: [asc('plcae')] }),
      // @ts-expect-error: a card's column
      plainList({ ...list, card: { head: declare.cut('plcae', 9) } }),
      // @ts-expect-error: a card's function
      plainList({ ...list, card: { head: ({ plcae }) => plcae } }),
      // @ts-expect-error: the tapped row
      plainList({ ...list, detail: ({ item }) => item.plcae }),
      // @ts-expect-error: the record
      processDetail({ ...family, fields: [], approval: ({ record }) => ({ place: record.plcae }) }),
      // @ts-expect-error: the key of a record's parts
      processDetail({ ...family, fields: [], parts: parts({ ...list, by: { place: 'plcae' } }) }),
    ]
    expect(misspelt).toThrow('no column "plcae"')
  })
})
