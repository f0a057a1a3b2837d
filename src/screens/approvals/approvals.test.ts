import { afterEach, describe, expect, it, vi } from 'vitest'
import { eq, type Query, type Response, type Row } from '../../backend/records'
import { userListJson } from '../../backend/userList'
import { ProcServ } from '../../backend/workflow'
import { noAnswerToRead } from '../../backend/writes'
import { fakeApp, refusal, rows } from '../../testing/fakeApp'
import * as screens from './approvals'

/** Opens an approval screen; records the decisions that it sends, and its toasts. */
async function open(
  name: keyof typeof screens,
  { params = {}, answer = { state: 'FAILURE', resultMessage: '请稍后再审' } as Response, basics = {} } = {},
) {
  const sent: Query[] = []
  const popover = vi.fn(async (): Promise<Row | undefined> => undefined)
  const { open, toasts, seen } = fakeApp({
    school: 'tavro',
    replies: { popover },
    answer: (query) => (query.queryMethod === 'approval' ? (sent.push(query), answer) : basics),
  })
  const screen = await open<InstanceType<(typeof screens)[typeof name]>>(screens[name], {
    proc_instance_no: 'P1',
    id: 7,
    ...params,
  })
  return { screen, sent, said: toasts, seen, popover }
}

const from = (step_no: unknown, apply_category = '发文类') => ({
  previousPage: { procServ: { instanceInfo: { step_no } }, mainModel: { apply_category } },
})

it('an approval form reads the current step before a decision, and asks for the people of that step', async () => {
  const step = rows({ step_no: 13, proc_name: 'proc-college' })
  const steps = [rows({ step_no: 12 }), undefined, undefined, step]
  const { app, open, asked } = fakeApp({
    answer: (query) => (query.serviceName === 'srv_proc_instance_service_select' ? steps.shift() : {}),
  })
  const procServ = Object.assign(new ProcServ(app), { proc_instance_no: 'P1', biz_no: 'B1' })
  await procServ.loadProcIsReadOrWrite()
  await procServ.loadProcIsReadOrWrite() // the right to decide arrives, the new step doesn't
  const screen = await open(screens.ApprovalCollegeRequestInfoPage, { id: 7, previousPage: { procServ } })
  const people = userListJson([{ user_number: 'T1003', user_disp: '刘芳' }])
  Object.assign(screen, { proc_result: 'pass', userListJson: people })
  const decisions = () => asked.filter(({ queryMethod }) => queryMethod === 'approval')

  expect(screen.step.status).toBe('catch')
  await screen.publicCall()
  expect([decisions(), screen.step.status, screen.people?.column]).toEqual([[], 'list', 'user_d2'])
  expect(asked.at(-1)!.condition).toEqual([eq('id', 7), eq('proc_name', 'proc-college')])
  await screen.publicCall()
  expect(decisions()).toMatchObject([{ service_data: [{ data: [{ user_d2: people }] }] }])
})

describe('people for a later step', () => {
  const consult = 'ApprovalRequestInfoPage'
  const college = 'ApprovalCollegeRequestInfoPage'
  const procurement = 'ProcUrementApplyApprovalPage'
  const seal = 'SealApplyApprovalPage'

  it.each([
    // screen, step, chosen target, decision: what happens
    [consult, 5, 4, 'turn', 'required for user_d3'],
    [consult, '5', '4', 'pass', 'required for user_d3'], // the target still applies after the decision has changed
    [consult, 5, 4, 'reject', 'shown'],
    [consult, 5, 3, 'turn', 'hidden'],
    [consult, 5, -1, 'pass', 'hidden'],
    [consult, 6, -1, 'pass', 'required for user_d2'],
    [consult, 6, -1, 'return_to_start', 'shown'],
    [consult, undefined, -1, 'pass', 'hidden'],
    [college, 5, 4, 'turn', 'required for user_d3'],
    [college, 6, -1, 'pass', 'hidden'],
    [college, 8, 7, 'turn', 'required for user_d4'],
    [college, 8, 6, 'turn', 'hidden'],
    [college, 12, -1, 'pass', 'required for user_d1'],
    [college, 13, 2, 'turn', 'required for user_d2'],
    [college, 13, -1, 'reject', 'shown'],
    [procurement, 9, -1, 'pass', 'possible for purchasers'],
    [procurement, 9, -1, 'turn', 'hidden'],
    [procurement, 10, -1, 'pass', 'hidden'],
    [seal, 1, -1, 'pass', 'required for user_d1'],
    [seal, 1, 4, 'turn', 'hidden'],
    [seal, 2, -1, 'pass', 'required for user_d2'],
    [seal, 2, 4, 'turn', 'required for user_d2'],
    [seal, 2, 3, 'turn', 'hidden'],
    [seal, 2, -1, 'reject', 'hidden'],
  ] as const)(
    'on %s at step %s (target %s, decision "%s") are %s',
    async (name, step, turn_over, proc_result, expected) => {
      const params = from(undefined)
      const { screen, sent, said } = await open(name, { params })
      params.previousPage.procServ.instanceInfo.step_no = step // the opener learns the step only now
      Object.assign(screen, { turn_over, proc_result })
      await screen.publicCall()
      const isRequired = said[0] === '必须选择执行人!'
      expect(isRequired).toBe(!sent.length)

      screen.userListJson = userListJson([{ user_number: 'T1003', user_disp: '刘芳' }])
      await screen.publicCall()
      const written = sent.at(-1)!.service_data?.[0]?.data as Row[] | undefined
      const column = written && Object.keys(written[0]!)[0]
      const found = !screen.people
        ? 'hidden'
        : column
          ? `${isRequired ? 'required' : 'possible'} for ${column}`
          : 'shown'
      expect(found).toBe(expected)
    },
  )

  it('are not asked for if a seal application has another category', async () => {
    const { screen } = await open(seal, { params: from(1, '其他') })
    screen.proc_result = 'pass'
    expect(screen.people).toBeUndefined()
  })

  it('are not changed if the approver names nobody, and are not written before the record is known', async () => {
    const params = { ...from(9), id: undefined }
    Object.assign(params.previousPage.mainModel, { id: 3 }) // the to-do item's id: the record is not read yet
    const { screen, sent, said } = await open(procurement, { params })
    screen.proc_result = 'pass'
    await screen.publicCall()
    expect(sent).toHaveLength(1)
    expect(sent[0]).not.toHaveProperty('service_data')

    screen.userListJson = userListJson([{ user_number: 'T1003', user_disp: '刘芳' }])
    await screen.publicCall()
    expect([sent.length, said.at(-1)]).toEqual([1, noAnswerToRead])
    Object.assign(params.previousPage, { isRecordRead: true, mainModel: { id: 8 } })
    await screen.publicCall()
    expect(sent[1]!.service_data).toMatchObject([{ condition: [{ value: 8 }] }])
  })
})

describe('a decision', () => {
  afterEach(() => void vi.useRealTimers())

  it('is sent with the fields that belong to it, and no others', async () => {
    const { screen, sent } = await open('ApprovalPage')
    Object.assign(screen, { proc_result: 'turn', remark: '请处理', asign_user: 'T1003', turn_over: '2' })
    await screen.publicCall()
    screen.proc_result = 'pass'
    await screen.publicCall()
    const shared = { proc_instance_no: 'P1', queryMethod: 'approval', action_type: 'submit' }
    const turned = { turn_user_number: 'T1003', turn_step: '2' }
    expect(sent.map((query) => JSON.stringify(query))).toEqual([
      JSON.stringify({ ...shared, data: { proc_result: 'turn', remark: '请处理', file_no: '', ...turned } }),
      JSON.stringify({ ...shared, data: { proc_result: 'pass', remark: '请处理', file_no: '' } }),
    ])
  })

  it('that the server refuses leaves all inputs and the signature on the form', async () => {
    const { screen, sent, said, seen, popover } = await open('ApprovalPage', {
      params: { important_check_sign: true },
    })
    await screen.publicCall()
    expect([sent, said]).toEqual([[], []]) // the pad was closed without a signature

    popover.mockResolvedValueOnce({ fileurl: '/a.png' })
    await screen.publicCall()
    expect(said).toEqual(['审批选项必须选择!'])
    Object.assign(screen, { proc_result: 'pass', remark: '同意' })
    await screen.publicCall()
    await screen.publicCall()
    expect(said.slice(1)).toEqual(['请稍后再审', '请稍后再审'])
    expect(popover).toHaveBeenCalledTimes(2)
    expect(sent[1]!.data).toMatchObject({ proc_result: 'pass', remark: '同意', signature_url: '/a.png' })
    expect(seen).not.toContain('closed')
  })

  it('that the server accepts closes the screen after one second', async () => {
    vi.useFakeTimers()
    const { screen, said, seen } = await open('GreenApproval', {
      answer: { state: 'SUCCESS', resultMessage: '审批成功' },
    })
    const done = screen.publicCall()
    await vi.advanceTimersByTimeAsync(999)
    expect(said).toEqual(['审批成功'])
    expect(seen).not.toContain('closed')
    await vi.advanceTimersByTimeAsync(1)
    await done
    expect(seen).toEqual(['审批成功', 'closed'])
  })
})

describe('the offered decisions', () => {
  const keys = (screen: { options: { key: string }[] }) => screen.options.map(({ key }) => key)

  it.each([
    ['ApprovalPage', {}, ['pass', 'reject', 'turn']],
    ['ApprovalPage', { approval_turn_isshow: 'no' }, ['pass', 'reject']],
    ['GreenApproval', {}, ['pass', 'return_to_start']],
    ['ProcUrementApplyApprovalPage', from('10'), ['pass', 'reject']],
    ['SealApplyApprovalPage', from(10), []],
  ] as const)('on %s, opened with %j, are the defaults of that screen', async (name, params, expected) => {
    expect(keys((await open(name, { params })).screen)).toEqual(expected)
  })

  it('stay the defaults if the server refuses to list any', async () => {
    const { screen } = await open('ApprovalPage', { basics: refusal('没有权限') })
    expect([keys(screen), screen.basics.hasFailed]).toEqual([['pass', 'reject', 'turn'], false])
  })

  it('are those that the server lists, if it lists any', async () => {
    const turn_scope = [{ step_no: '2', step_name: '领导审批' }]
    const approvalType = [
      { pass: '同意', reject: '驳回' },
      { turn: '移交', turn_scope, pass: '同意' },
    ]
    const { screen } = await open('ApprovalPage', { basics: { approvalType } })
    expect(screen.options.map(({ key, value }) => key + value)).toEqual([
      'pass同意',
      'reject驳回',
      'turn移交',
    ])
    expect(screen.turn_step).toEqual(turn_scope)
  })
})
