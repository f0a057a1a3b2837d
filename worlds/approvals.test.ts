// Approvers open an application in their work hub and decide it step by step, also after it was returned.
import { expect } from 'vitest'
import { askerAt } from '../school/testing'
import { stepsOf } from '../school/workflow'
import type { Row } from '../src/backend/records'
import { userListJson, type SelectedItem } from '../src/backend/userList'
import { ApprovalForm } from '../src/campus/approval/ApprovalForm'
import { getProcName2DetailPage } from '../src/campus/approval/processes'
import { DrawDemoPage } from '../src/screens/approvals/DrawDemoPage'
import { ProcDetailPage } from '../src/screens/approvals/ProcDetailPage'
import { CarApprovalPage } from '../src/screens/fleet/CarApprovalPage'
import { TeachApprovalPage } from '../src/screens/staff/TeachApprovalPage'
import { isSuccess, means, ofEarlier, reads } from './person'
import type { Phone } from './Phone'
import { having, worlds } from './World'

/** A row that the school must have stored besides the decision. */
type Demand = [table: string, row: Row]

/** The processes whose forms ask for more than a decision. */
const asking = /car-apply|seal-apply|hr-daily-leave|procurement|consult-request/
const dispatches = 'srv_rear_car_send'
const isDecision = ({ proc_result }: Row) => proc_result !== 'init'

worlds(async (world) => {
  const { dice, school } = world
  const screens = getProcName2DetailPage(school.info.edition)
  const open = world.rows('instances', { is_finsh: 0 }).filter(({ proc_name }) => screens[proc_name])
  const names = [...new Set<string>(open.map((instance) => instance.proc_name))]
  const proc_name = dice.pick(dice.chance(0.5) ? names : names.filter((name) => asking.test(name)))
  const { proc_instance_no, biz_no, service, create_user } = dice.pick(open.filter(having({ proc_name })))
  const instance = () => world.row('instances', { proc_instance_no })
  const decisions = () => world.rows('records', { proc_instance_no }).filter(isDecision)
  let last = '' // the previous approver
  const phones = new Map<string, Phone[]>() // two for each approver

  for (let turn = 0; turn < 7 && !instance().is_finsh; turn++) {
    const { step_no, round, handler } = instance()
    if (step_no === -1) {
      const corrected = { serviceName: service, proc_name, proc_instance_no, data: { remark: '已改' } }
      askerAt(school)(create_user, 'startProc', corrected)
      continue
    }
    const others = [last, 'T1003', 'T1004', 'T1007']
    const colleague = others.find((number) => number && ![create_user, handler].includes(number))!
    last = handler
    const late = dice.chance(0.2) && (await openBeside(phoneOf(colleague)))
    await decide(phoneOf(handler), school.account(colleague)!, turn)
    if (late && instance().handler !== colleague) await decideInVain(late)
    else if (late && !having({ step_no, round })(instance())) {
      await world.pass(6 * 60_000) // only a form older than 5 minutes checks whether the step has changed
      await decideInVain(late)
    }
    if (dice.chance(0.3)) await world.pass(dice.upTo(20 * 60_000))
  }

  function phoneOf(number: string): Phone {
    if (!phones.has(number)) phones.set(number, [world.phone(number), world.phone(number)])
    return phones.get(number)![+dice.chance(0.2)]!
  }

  async function decide(phone: Phone, colleague: Row, turn: number) {
    const { step_no } = instance()
    const before = decisions().length
    let decision: Row | undefined // chosen at the first try and kept
    let signature_url = ''
    let demands: Demand[] = []
    phone.picks = (screen) => {
      if (!(screen instanceof DrawDemoPage)) return [colleague]
      signature_url = `${before}.png`
      return { fileurl: signature_url }
    }
    await means(phone, {
      what: `to decide ${proc_name} at step ${step_no}`,
      async prepare() {
        const form = phone.top instanceof ApprovalForm ? phone.top : await openForm(phone)
        if (!form?.step.isKnown) return undefined
        decision ??= choose(form)
        Object.assign(form, decision, { remark: dice.pick(['好', '已阅']) })
        const asked = await fillIn(form, colleague, turn)
        return () => {
          demands = asked
          return form.publicCall()
        }
      },
      async sees() {
        const progress = await phone.open(ProcDetailPage, { proc_instance_no, biz_no })
        return progress.records.value?.filter(isDecision).length ?? 0
      },
      stored: () => decisions().length,
    })
    const { proc_result } = decision!
    expect(decisions().at(-1)).toMatchObject({ proc_result, step_no, signature_url })
    for (const [table, row] of demands) expect(world.rows(table, row), JSON.stringify(row)).toHaveLength(1)

    function choose(form: ApprovalForm): Row {
      const steps = form.turn_step.filter((step) => step.step_no !== step_no)
      const asign_user = form.turnRows.user ? colleague.user_number : ''
      const isOffered = (key: string) => key !== '-1' && (key !== 'turn' || asign_user || steps.length)
      const offered = form.options.map(({ key }) => key).filter(isOffered)
      // Most applications are returned a few times before they pass the last step.
      const isEnd = stepsOf(school, proc_name).at(-1)!.step_no === step_no
      const wanted = isEnd && turn < 5 ? dice.pick(['return_to_last', 'turn']) : 'pass'
      const isUsual = dice.chance(0.8) && offered.includes(wanted)
      const proc_result = isUsual ? wanted : (dice.pick(offered) ?? form.proc_result)
      return proc_result === 'turn'
        ? {
            proc_result,
            asign_user,
            turn_over: steps.length && !(asign_user && dice.chance(0.7)) ? dice.pick(steps).step_no : -1,
          }
        : { proc_result }
    }
  }

  /** Fills in what the form asks for besides the decision. Returns the rows that the school must then have once. */
  async function fillIn(form: ApprovalForm, colleague: Row, turn: number): Promise<Demand[]> {
    if (form.people?.on.includes(form.proc_result!)) {
      await form.pushUserList()
      const people = userListJson([colleague as SelectedItem])
      return [[service, { proc_instance_no, [form.people.column]: people }]]
    }
    if (form instanceof TeachApprovalPage) {
      const taken = { sick_leave_date: '2026-05-12', actual_leave_time_days: '1.5', actual_leave_time: '12' }
      Object.assign(form, taken)
      return [[service, { proc_instance_no, ...taken }]]
    }
    if (form instanceof CarApprovalPage && form.isAssigning) {
      const { car_apply_no } = world.row(service, { proc_instance_no })
      // Another pair of car and driver each time that the application comes back to this step.
      const car_data = world.rows('srv_rear_car_config')[turn % 4]!
      const driver_data = world.rows('srv_rear_driver_config')[turn >> 2]!
      Object.assign(form, { dateList: [], car_data, driver_data })
      const { license_plate_no } = car_data
      return [[dispatches, { car_apply_no, license_plate_no, driver_no: driver_data.driver_no }]]
    }
    return []
  }

  /** Makes a colleague a second approver of this step, and opens the form on the colleague's phone. */
  async function openBeside(phone: Phone) {
    const { handler } = instance()
    instance().handler = `${handler},${phone.user.user_number}`
    const form = await openForm(phone)
    return form && { phone, form }
  }

  async function decideInVain({ phone, form }: { phone: Phone; form: ApprovalForm }) {
    const before = decisions().length
    const begun = phone.told.length
    world.isNetworkBad = dice.chance(0.7)
    await phone.does(() => Object.assign(form, { proc_result: 'reject' }).publicCall())
    await world.network.recover()
    await world.pass(30_000)
    const told = phone.told.slice(begun)
    const isOfEarlier = told.some((text) => ofEarlier.test(text))
    expect(
      isOfEarlier ? [] : told.filter(isSuccess),
      'success messages for an approver who was too late',
    ).toEqual([])
    expect(decisions()).toHaveLength(before)
    await phone.leave()
  }

  async function openForm(phone: Phone): Promise<ApprovalForm | undefined> {
    const hub = await reads(phone, 'workManageList')
    const find = () => hub.list!.rows.find(having({ proc_instance_no }))
    for (let pages = 1; pages < 5 && !find(); pages++) await phone.does(() => hub.list!.more())
    const item = find()
    if (!item) return undefined
    await phone.does(() => hub.openRow(item))
    const detail = phone.on(screens[proc_name]!)
    await phone.does(() => phone.button(detail, 'approveLink')?.())
    return phone.top instanceof ApprovalForm ? phone.top : undefined
  }
})
