import { beforeEach, expect, test } from 'vitest'
import type { Query, Row } from './query'
import { School } from './school'
import { schools } from './schools'
import { askerAt, where } from './testing'

const repairs = 'srv_oa_repair_srv_repair_apply'
const school = new School(schools[0])
const ask = askerAt(school)
beforeEach(() => school.reset())

function apply(user_number: string, more: Query = {}): Row {
  const proc_name = 'proc-oa-repair-proc-repair-apply'
  return ask(user_number, 'startProc', {
    serviceName: repairs,
    proc_name,
    data: { fault_desc: '漏水' },
    ...more,
  })
}

const decide = (user_number: string, { proc_instance_no }: Row, data: Row) =>
  ask(user_number, 'approval', { proc_instance_no: String(proc_instance_no), data })

function read(user_number: string, serviceName: string, { proc_instance_no }: Row, more: Query = {}): Row[] {
  const condition = where({ proc_instance_no })
  return ask(user_number, 'select', { serviceName, condition, ...more }).data as Row[]
}

test('an application waits for its approver, and shows its state and decisions', () => {
  const started = apply('T1001')
  const waits = (user: string) => read(user, repairs, started, { proc_data_type: 'wait' }).length
  expect([waits('T1001'), waits('T1002')]).toEqual([0, 1])
  expect(() => decide('T1001', started, { proc_result: 'pass' })).toThrow('您没有当前步骤的审批权限')

  decide('T1002', started, { proc_result: 'pass', remark: '同意' })
  expect(read('T1001', repairs, started)).toMatchObject([{ proc_state: '领导审批', handle_user: '李四' }])
  decide('T1002', started, { proc_result: 'pass' })
  expect(read('T1001', repairs, started)).toMatchObject([{ proc_state: '完成', handle_user: '' }])

  expect(read('T1001', 'srv_proc_record_service_select', started)).toMatchObject([
    { step_no: 0, proc_result: 'init', user_disp: '王老师' },
    { step_no: 1, proc_result: 'pass', remark: '同意', user_disp: '李四' },
    { step_no: 2, proc_result: 'pass' },
  ])
  expect(() => decide('T1002', started, { proc_result: 'pass' })).toThrow('您没有当前步骤的审批权限')
})

test.each([
  [{ proc_result: 'reject' }, '拒绝', ''],
  [{ proc_result: 'return_to_last' }, '待提交', 'T1001'],
  [{ proc_result: 'return_to_start' }, '待提交', 'T1001'],
  [{ proc_result: 'turn', turn_user_number: 'T1003', turn_step: -1 }, '部门审核', 'T1003'],
  [{ proc_result: 'turn', turn_user_number: '', turn_step: '2' }, '领导审批', 'T1002'],
])('the decision %j leads to the state "%s"', (decision, proc_state, handler) => {
  const started = apply('T1001')
  decide('T1002', started, decision)
  expect(read('T1001', repairs, started)).toMatchObject([{ proc_state }])
  expect(read('T1001', 'srv_sys_proc_node_user_select', started).map((row) => row.user_number)).toEqual(
    handler ? [handler] : [],
  )
})

test('a refused decision is not recorded', () => {
  const started = apply('T1001')
  expect(() => decide('T1002', started, {})).toThrow('请选择审批意见')
  expect(() => decide('T1002', started, { proc_result: 'turn', turn_step: -1 })).toThrow('请选择转派')
  expect(read('T1001', 'srv_proc_record_service_select', started)).toHaveLength(1)
})

test('only the applicant can correct a returned application, which then starts a new round', () => {
  const started = apply('T1001')
  const { proc_instance_no, biz_no } = started
  const again = { proc_instance_no, data: { biz_no, fault_desc: '漏水严重' } }
  expect(() => apply('T1001', again)).toThrow('申请正在处理中')
  decide('T1002', started, { proc_result: 'return_to_start' })
  expect(() => apply('S2001', again)).toThrow('只能修改自己的申请')

  expect(apply('T1001', again)).toMatchObject({ proc_instance_no, biz_no })
  expect(read('T1001', repairs, started)).toMatchObject([{ fault_desc: '漏水严重', proc_state: '部门审核' }])
  const rounds = read('T1001', 'srv_proc_instance_service_select', started)
  expect(rounds.map(({ round, step_no }) => [round, step_no])).toEqual([
    [1, -1],
    [2, 1],
  ])
})

test('a draft is listed for its applicant, but not for the approver', () => {
  const condition = where({ proc_state: '草稿' })
  const drafts = (user: string, proc_data_type: string) =>
    ask(user, 'select', { serviceName: 'srv_oa_publicity_led_apply', condition, proc_data_type }).data
  expect(drafts('T1001', 'mine')).toEqual([
    expect.not.objectContaining({ proc_instance_no: expect.anything() }),
  ])
  expect(drafts('T1002', 'wait')).toEqual([])
})

test.each(schools)('at $name, every returned or refused application has a reason', (info) => {
  const { store } = new School(info)
  const refusals = store
    .rows('records')
    .filter(({ proc_result }) => ['reject', 'return_to_start'].includes(String(proc_result)))
  expect(refusals.length).toBeGreaterThan(10)
  expect(refusals.filter(({ remark }) => !remark)).toEqual([])
})

test.each(schools)('at $name, the step "车队派车" can be passed only after a car was assigned', (info) => {
  const school = new School(info)
  const waiting = () =>
    school.store.rows('srv_rear_car_apply').filter(({ proc_state }) => proc_state === '车队派车')
  const [{ proc_instance_no, car_apply_no }] = waiting() as [Record<string, string>]
  const pass = (...service_data: Query[]) =>
    askerAt(school)('T1002', 'approval', { proc_instance_no, data: { proc_result: 'pass' }, service_data })
  expect(pass).toThrow('请先选择车辆和司机')
  const data = { car_apply_no, license_plate_no: '临A·10003', driver_name: '孙伟' }
  pass({ serviceName: 'srv_rear_car_send', interfaceName: 'add', data })
  expect(waiting()).toEqual([])
})

test('a document keeps the department that its author has entered, and otherwise has their own', () => {
  const serviceName = 'srv_oa_elec_doc_dispatching'
  const stored = (data: Row) => {
    ask('T1001', 'startProc', { serviceName, proc_name: 'proc-oa-elec-doc-dispatching', data })
    return school.store.rows(serviceName).at(-1)!.create_dept
  }
  expect([stored({ create_dept: '教务处' }), stored({})]).toEqual(['教务处', '信息中心'])
})
