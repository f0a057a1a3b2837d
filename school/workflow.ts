// The workflow engine: starts processes, and decides, returns and forwards their steps.
import { day, now, numbered, type Ask, type Process } from './area'
import { Refusal, valueOf, type Row } from './query'
import type { School } from './school'

// One approver decides every step, so two accounts can test any process. Nobody approves their own application.
const approver = 'T1002'
const deputy = 'T1001'
const halfAMinute = 30 * 1000

interface Workflow {
  startProc: (ask: Ask) => Row
  approval: (ask: Ask) => Row
  /** Tells whether the user may decide the current step: `approval` is "yes" or "no". */
  procAuthority: (ask: Ask) => Row
  /** Filters for the tabs of an application list, by `proc_data_type`. */
  tabs: Record<string, (row: Row, user: Row, school: School) => boolean>
}

export const workflow: Workflow = {
  startProc(ask) {
    const { query, school, user, data } = ask
    if (query.proc_instance_no) return handInAgain(ask)
    if (serviceOf(String(query.proc_name)) !== query.serviceName)
      throw new Refusal(`流程不存在：${query.proc_name}`)
    const instance = start(school, String(query.proc_name), query.serviceName, user)
    const { proc_instance_no, biz_no } = instance
    const application = { user_disp: user.user_disp, ...data, proc_instance_no, biz_no, handle_record: null }
    const [row] = school.store.write(
      { ...query, interfaceName: 'add', data: application },
      { ...ask, instance },
    )
    decide(school, instance, user, { proc_result: 'init' })
    return { resultMessage: '提交成功', proc_instance_no, biz_no, ids: [{ id: row!.id }] }
  },

  approval(ask) {
    const { query, school, user, data } = ask
    const instance = instanceOf(school, query.proc_instance_no)
    if (!instance || !mayDecide(instance, user)) throw new Refusal('您没有当前步骤的审批权限')
    if (data.proc_result === 'init') throw new Refusal('请选择审批意见') // would pass the step without the next check
    if (data.proc_result === 'pass') processOf(school, instance.proc_name).onPass?.(instance, ask)
    decide(school, instance, user, data)
    for (const change of query.service_data ?? []) school.store.write(change, { ...ask, instance })
    return { resultMessage: '审批成功' }
  },

  procAuthority({ query, school, user }) {
    const instance = instanceOf(school, valueOf(query, 'proc_instance_no'))
    return { approval: instance && mayDecide(instance, user) ? 'yes' : 'no' }
  },

  tabs: {
    myall: () => true,
    mine: (row, user) => row.create_user === user.user_number,
    wait: (row, user, school) => isWaitingFor(instanceOf(school, row.proc_instance_no), user),
    processed: (row, user, school) => hasDecided(school, row.proc_instance_no, user),
  },
}

/** Returns the service that stores the applications: for "proc-fin-borrow-money" it is "srv_fin_borrow_money". */
function serviceOf(proc_name: string): string {
  return proc_name.replaceAll('proc-', 'srv-').replaceAll('-', '_')
}

/** Returns the latest round of a process. Each resubmission starts a new one. */
export function instanceOf(school: School, proc_instance_no: unknown): Row | undefined {
  return school.store.rows('instances').findLast((row) => row.proc_instance_no === proc_instance_no)
}

export function applicationOf({ store }: School, { service, proc_instance_no }: Row): Row | undefined {
  return store.rows(String(service)).find((row) => row.proc_instance_no === proc_instance_no)
}

export interface Step {
  step_no: number
  step_name: string
}

/** Returns the steps of a process. Step 0 is the application itself. */
export function stepsOf(school: School, proc_name: unknown): [Step, ...Step[]] {
  const { steps = { 1: '部门审核', 2: '领导审批' } } = processOf(school, proc_name)
  const decided = Object.entries(steps).map(([step_no, step_name]) => ({
    step_no: Number(step_no),
    step_name,
  }))
  return [{ step_no: 0, step_name: '提交申请' }, ...decided]
}

export function isWaitingFor(instance: Row | undefined, user: Row): boolean {
  return instance?.is_finsh === 0 && handlersOf(instance).includes(String(user.user_number))
}

/** Returns the users who can decide the current step. There may be several: "T1001,T1002". */
export const handlersOf = ({ handler }: Row): string[] => String(handler).split(',')

export function hasDecided(school: School, proc_instance_no: unknown, { user_number }: Row): boolean {
  return school.store.rows('records').some((record) => {
    return (
      record.proc_instance_no === proc_instance_no &&
      record.user_number === user_number &&
      record.proc_result !== 'init'
    )
  })
}

/** Approves an application after half a minute. For processes of one step that no screen of the app decides. */
export function approveSoon(proc_instance_no: unknown, ask: Ask) {
  const { school } = ask
  soon(school, () => {
    const instance = instanceOf(school, proc_instance_no)
    if (instance?.is_finsh !== 0 || instance.step_no !== 1) return
    const user = school.account(instance.handler)!
    workflow.approval({
      ...ask,
      user,
      query: { proc_instance_no },
      data: { proc_result: 'pass', remark: '同意' },
    })
  })
}

/**
 * Does `work` after half a minute, unless the school was reset meanwhile: the same number may then mean another row.
 */
export function soon(school: School, work: () => void) {
  const { store } = school
  setTimeout(() => school.store === store && work(), halfAMinute).unref()
}

/** Creates the process history that the `proc_state` of each seed row implies. */
export function catchUp(school: School) {
  for (const proc_name of school.processes.keys()) {
    const service = serviceOf(proc_name)
    if (!school.store.has(service))
      throw new Error(
        `The process "${proc_name}" keeps its applications in a table "${service}", which is missing`,
      )
    const names = stepsOf(school, proc_name).map(({ step_name }) => step_name)
    const { reasons = {} } = processOf(school, proc_name)
    for (const row of school.store.rows(service)) {
      if (row.proc_instance_no) continue
      const applicant = school.account(row.create_user ?? deputy)!
      const { user_number: create_user, user_disp } = applicant
      // Dated yesterday, not now: the app could take a new row for an application whose response it has just lost.
      Object.assign(row, { create_user, user_disp, create_time: day(-1, '09:00'), ...row })
      if (row.proc_state === '草稿') continue // saved on a PC, and not submitted yet
      const instance = start(school, proc_name, service, applicant, String(row.create_time))
      Object.assign(row, { proc_instance_no: instance.proc_instance_no, biz_no: instance.biz_no })

      const state = String(row.proc_state)
      const passes = state === '完成' ? names.length - 1 : Math.max(names.indexOf(state) - 1, 0)
      const past = ['init', ...Array(passes).fill('pass')]
      if (state === '拒绝' && processOf(school, proc_name).isReturnedAtFirst) past.push('pass')
      if (state === '拒绝') past.push('reject')
      if (state === '待提交') past.push('return_to_start')
      for (const [hours, proc_result] of past.entries()) {
        const user = hours ? school.account(instance.handler)! : applicant
        const remark = hours === past.length - 1 ? reasons[state] : ''
        decide(school, instance, user, { proc_result, remark }, later(row.create_time, hours))
      }
    }
  }
}

function processOf(school: School, proc_name: unknown): Process {
  const process = school.processes.get(String(proc_name))
  if (!process) throw new Refusal(`流程不存在：${proc_name}`)
  return process
}

function start(school: School, proc_name: string, service: string, applicant: Row, create_time = now()): Row {
  const { title } = processOf(school, proc_name)
  const instances = school.store.rows('instances')
  const id = instances.length + 1
  const number = numbered(create_time.slice(0, 10).replaceAll('-', ''), id)
  const instance = {
    id,
    proc_instance_no: `P${number}`,
    biz_no: `B${number}`,
    proc_name,
    proc_template_name_ch: title,
    service,
    round: 1,
    create_user: applicant.user_number,
    create_time,
  }
  instances.push(instance)
  return instance
}

/** Resubmits a returned application with the applicant's changes. */
function handInAgain(ask: Ask): Row {
  const { query, school, user } = ask
  const before = instanceOf(school, query.proc_instance_no)
  if (!before || before.create_user !== user.user_number) throw new Refusal('只能修改自己的申请')
  if (before.step_no !== -1) throw new Refusal('申请正在处理中，不能重复提交')
  const { proc_instance_no, biz_no } = before
  const condition = [{ colName: 'biz_no', ruleType: 'eq', value: biz_no }]
  const resubmission = { ...query, serviceName: String(before.service), interfaceName: 'update', condition }
  const [row] = school.store.write(resubmission, { ...ask, instance: before })
  const instances = school.store.rows('instances')
  const instance = { ...before, id: instances.length + 1, round: Number(before.round) + 1 }
  instances.push(instance)
  decide(school, instance, user, { proc_result: 'init' })
  return { resultMessage: '提交成功', proc_instance_no, biz_no, ids: [{ id: row!.id }] }
}

function mayDecide(instance: Row, user: Row): boolean {
  return isWaitingFor(instance, user) && instance.step_no !== -1
}

function decide(school: School, instance: Row, user: Row, decision: Row, create_time = now()) {
  const { proc_result, remark = '', signature_url = '', turn_user_number } = decision
  const steps = stepsOf(school, instance.proc_name)
  const here = steps.find(({ step_no }) => step_no === instance.step_no) ?? steps[0]
  const isReturned =
    proc_result === 'reject' && here === steps[1] && processOf(school, instance.proc_name).isReturnedAtFirst
  const next = isReturned ? steps[0] : placeAfter(school, steps, here, decision) // throws before anything is stored
  const records = school.store.rows('records')
  records.push({
    id: records.length + 1,
    proc_instance_no: instance.proc_instance_no,
    ...here,
    proc_result,
    remark,
    signature_url,
    user_number: user.user_number,
    user_disp: user.user_disp,
    create_time,
  })
  if (proc_result !== 'init') {
    const application = applicationOf(school, instance)!
    const line = `<p>${here.step_name} ${user.user_disp} ${create_time} ${plain(remark)}</p>`
    application.handle_record = `${application.handle_record ?? ''}${line}`
  }
  arrive(school, instance, next, (proc_result === 'turn' && turn_user_number) || undefined)
}

type Place = Step | '完成' | '拒绝'

function placeAfter(school: School, steps: [Step, ...Step[]], here: Step, decision: Row): Place {
  const { proc_result, turn_user_number, turn_step } = decision
  switch (proc_result) {
    case 'init':
    case 'pass':
      return steps[steps.indexOf(here) + 1] ?? '完成'
    case 'reject':
      return '拒绝'
    case 'return_to_start':
      return steps[0]
    case 'return_to_last':
      return steps[steps.indexOf(here) - 1] ?? steps[0]
    case 'turn': {
      const target = steps.find(({ step_no }) => step_no && String(step_no) === String(turn_step))
      if (!target && !turn_user_number) throw new Refusal('请选择转派的人员或步骤')
      if (turn_user_number && !school.account(turn_user_number)) throw new Refusal('转派的人员不存在')
      return target ?? here
    }
    default:
      throw new Refusal('请选择审批意见')
  }
}

/** Moves a process to a step or to its end. Back at step 0 it waits for its applicant. */
function arrive(school: School, instance: Row, place: Place, chosen?: unknown) {
  const { create_user } = instance
  const process = processOf(school, instance.proc_name)
  const first = process.approver ?? approver
  const usual = create_user === first ? (process.deputy ?? deputy) : first
  if (typeof place === 'string') Object.assign(instance, { is_finsh: 1, handler: '' })
  else if (!place.step_no) Object.assign(instance, { is_finsh: 0, step_no: -1, handler: create_user })
  else Object.assign(instance, { is_finsh: 0, step_no: place.step_no, handler: chosen ?? usual })

  const proc_state = typeof place === 'string' ? place : place.step_no ? place.step_name : '待提交'
  const handle_user = school.account(instance.handler)?.user_disp ?? ''
  const application = Object.assign(applicationOf(school, instance)!, { proc_state, handle_user })
  if (place === '完成') process.onFinished?.(application, school)
  if (place === '拒绝') process.onRefused?.(application, school)
}

/** Escapes text for columns that are shown as markup. */
export function plain(text: unknown): string {
  return String(text ?? '')
    .replaceAll('&', '&amp;')
    .replaceAll('<', '&lt;')
}

function later(time: unknown, hours: number): string {
  const then = new Date(Date.parse(`${String(time).replace(' ', 'T')}Z`) + hours * 60 * 60 * 1000)
  return [then.toISOString().slice(0, 19).replace('T', ' '), now()].sort()[0]!
}
