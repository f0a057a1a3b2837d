import { expect, it } from 'vitest'
import { eq, type Condition, type Query, type Response, type Row } from '../../backend/records'
import { userListJson } from '../../backend/userList'
import { actionsAt, isDisabled } from '../../runtime/actions'
import { pickRecord } from '../../runtime/pickers'
import { fakeApp, hold, refusal, rows, settled } from '../../testing/fakeApp'
import { requestInfoDetail } from './byProcess'
import { collegeRequestInfoAdd, collegeRequestInfoDetail, collegeRequestInfoList } from './college'
import { replyAdd, replyDetail, replyList } from './replies'
import { replyWrites } from './replyWrites'
import { dreskRequestAdd, pelmoRequestAdd } from './toLeaders'

const leader = { user_number: 'T3', user_disp: '刘' }
const stored: Response = { state: 'SUCCESS', resultMessage: '添加成功', ids: [{ id: 41 }] }
const isWrite = ({ queryMethod }: Query) => queryMethod?.startsWith('common')

it.each([
  ['同意', 'T1', ['apply', 'toUpdate', 'toUpdateuser'], undefined],
  ['拒绝', 'T1', ['apply', 'toUpdate', 'toUpdateuser'], undefined],
  ['转交', 'T1', ['apply', 'applya', 'toUpdateuser'], 'T3'],
  ['转交', 'T3', ['apply', 'applya'], 'T3'], // to themselves: the request keeps waiting for them
])(
  'a reply "%s" by %s has the steps %j, and stores the next leader %s',
  (reply_type_type, user_number, steps, leader_uid) => {
    const writes = replyWrites(4, { reply_type_type, user_number, leader_uid: leader.user_number })
    expect([Object.keys(writes), writes.apply!.leader_uid]).toEqual([steps, leader_uid])
  },
)

const filled = { consult_name: '修路', impt_level: '基建', resume: '路坏了' }

it.each([
  ['is refused at pelmo', pelmoRequestAdd, ['请检查输入！']],
  ['is stored at dresk', dreskRequestAdd, ['提交成功', 'closed']],
])('a request without urgency and leaders %s', async (_, Form, expected) => {
  const { open, seen, written } = fakeApp({ answer: () => stored })
  const form = await open(Form)
  Object.assign(form.record, filled)
  await form.onActionClick('apply')
  expect([seen, written('srv_send_info_to_user')]).toEqual([expected, []])
})

it('a request is delivered to its leaders once it is stored', async () => {
  const { open, asked } = fakeApp({ answer: () => stored })
  const form = await open(dreskRequestAdd)
  const leader_uid = userListJson([leader])
  Object.assign(form.record, filled, { leader_uid })
  await form.onActionClick('apply')
  expect(asked.filter(isWrite).map(({ serviceName, data }) => [serviceName, data])).toEqual([
    ['srv_oa_consult_request_info', [{ ...filled, leader_uid, proc_state: '待批复' }]],
    ['srv_send_info_to_user', [{ request_id: 41, leader_uid }]],
  ])
})

it('a refused reply does not change the request', async () => {
  const { open, asked, seen } = fakeApp({ answer: { srv_oa_consult_reply_info: refusal('已批复') } })
  const form = await open(replyAdd, { id: 4 })
  form.field('reply_type_type').value = '同意'
  await form.onActionClick('apply')
  expect([asked.filter(isWrite).length, seen]).toEqual([1, ['已批复']])
})

it('forwarding needs a leader, adds an open reply for them, and marks the request as handled by the user', async () => {
  const { open, asked, seen } = fakeApp({ answer: () => stored, replies: { modal: [leader] } })
  const form = await open(replyAdd, { id: 4 })
  Object.assign(form.record, { reply_type_type: '转交', reply_opinion: '请阅' })
  await form.onActionClick('apply')
  await pickRecord(form.field('leader_uid'))
  await form.onActionClick('apply')
  const own = { reply_type: '转交', reply_opinion: '请阅', reply_state: '已处理', leader_uid2: '王' }
  const next = { reply_type: '提交请示', reply_state: '未处理', leader_uid2: '刘' }
  const writes = asked.filter(isWrite)
  expect(writes.map(({ data, condition }) => [data, condition])).toEqual([
    [[{ request_id: 4, leader_uid: 'T3', ...own }], []],
    [[{ request_id: 4, leader_uid: 'T3', ...next }], []],
    [[{ biz_status: '已处理' }], [eq('request_id', 4), eq('user_number', 'T1')]],
  ])
  expect(seen).toEqual(['请检查输入！', ['AutodlgPage', expect.anything()], '批复成功', 'closed'])
})

it("no reply can be sent before the user's account is known, because its writes need the user number", async () => {
  const { app, open, asked } = fakeApp({ user: null })
  const form = await open(replyAdd, { id: 4 })
  expect(isDisabled(form, 'apply')).toBe(true)
  app.users.user = leader
  expect([isDisabled(form, 'apply'), asked.filter(isWrite)]).toEqual([false, []])
})

it('the reply screen reads both lists when it opens, and nothing when the user switches between its tabs', async () => {
  const { open, asked } = fakeApp({ answer: () => rows({ id: 4, proc_state: '待批复' }) })
  const list = await open(replyList, { id: 4 })
  expect(actionsAt(list, 'button')).toEqual(['add'])
  await list.onActionClick('mine')
  expect(actionsAt(list, 'button')).toEqual([])
  expect(asked.map(({ condition }) => condition)).toEqual([[eq('id', 4)], [eq('request_id', 4)]])
})

it('without an id, no request or reply is read, and no reply can be sent', async () => {
  const { open, asked } = fakeApp()
  await open(replyList)
  await open(replyDetail)
  expect(asked.filter(({ page }) => page?.rownumber !== 15)).toEqual([]) // except the lookups of the pickers
  expect(isDisabled(await open(replyAdd), 'apply')).toBe(true)
})

it.each([requestInfoDetail, collegeRequestInfoDetail, replyDetail])(
  'a detail screen reads its record by id, not by process (%#)',
  async (Detail) => {
    const { open, asked } = fakeApp()
    await open(Detail, { id: 4, proc_instance_no: 'P1' })
    expect(asked.find(({ queryMethod }) => queryMethod === 'selectOne')!.condition).toEqual([eq('id', 4)])
  },
)

it('a college request needs the permission to borrow, and an amount with at most two decimals', async () => {
  const form = await fakeApp({ withheld: ['srv_fin_borrow_money_add'] }).open(collegeRequestInfoAdd)
  const passes = (typed: string) => ((form.field('borrow_amount').value = typed), form.check())
  expect(['0', '12.5', '0.05', '012', '12.345', '.5', '1.', '-1', ''].filter(passes)).toEqual([
    '0',
    '12.5',
    '0.05',
  ])
  expect(isDisabled(form, 'apply')).toBe(true)
})

it('a new college request is found by its type', async () => {
  const { open, asked, written } = fakeApp({ answer: () => stored })
  const form = await open(collegeRequestInfoAdd)
  Object.assign(form.record, { borrow_type: '出差', borrow_amount: '500' })
  await form.onActionClick('apply')
  const list = await open(collegeRequestInfoList)
  list.filters.consult_type = '出差'
  await list.refreshLoader()
  const [{ colName, value }] = asked.at(-1)!.condition as [Condition]
  expect(written('srv_oa_college_consult_request_info')).toMatchObject([{ [colName]: value }])
})

it.each<[Row | typeof hold, string[]]>([
  [rows({ id: 4, proc_state: '待批复' }), ['add']],
  [rows({ id: 4, proc_state: '已批复' }), []], // it got a reply since the list was read
  [rows({ id: 4, proc_state: '分管领导批示', proc_instance_no: 'P1' }), []], // it is decided in its process
  [rows(), []],
  [hold, []],
])('a request that was listed as waiting and is now %j has the buttons %j', async (now, expected) => {
  const list = await fakeApp({ answer: () => now }).open(replyList, { id: 4, proc_state: '待批复' })
  expect(actionsAt(list, 'button')).toEqual(expected)
})

it('after a reply, the reply button stays disabled until the request was read again', async () => {
  const reads = [rows({ id: 4, proc_state: '待批复' }), undefined, hold]
  const { open, held } = fakeApp({
    answer: {
      srv_oa_consult_request_info_select: () => reads.shift(),
      srv_oa_consult_reply_info_select: rows(),
    },
  })
  const list = await open(replyList, { id: 4 })
  const isOff = [isDisabled(list, 'add')]
  await list.refreshPage() // as when the user returns from the reply form
  isOff.push(isDisabled(list, 'add'))
  void list.refreshPage()
  await settled()
  isOff.push(isDisabled(list, 'add'))
  await held[0]!.release(rows({ id: 4, proc_state: '待批复' })) // it was forwarded
  expect([...isOff, isDisabled(list, 'add')]).toEqual([false, true, true, false])
})
