import { expect, it } from 'vitest'
import type { Response, Row } from '../../backend/records'
import { fakeApp, hold, refusal, rows, settled } from '../../testing/fakeApp'
import { choice } from './beds'
import { WelHome } from './WelHome'

const user = { uid: '8', user_number: 'S8', user_type: 2 }

const informed = { srv_welcome_app_perfect_verification: [{}] }
const green = (proc_state: string) => ({ srv_stu_aid_financially_green_apply: [{ proc_state }] })
const paid = { ...informed, srv_fin_student_pay_statics: [{ payment_status: '缴清结余' }] }
const housed = { ...paid, srv_stu_student_info_basic_one: [{ room_name: '301', dormitory_bed_no: 1 }] }
const trip = (accompanying_number: unknown) => ({
  srv_stu_new_entrance_info_app: [{ arrived: '机场', arrival_time: '2018-09-01', accompanying_number }],
})
const during = (start_time: string, end_time: string) => ({
  srv_stu_new_register_set: [{ state: '新生线上迎新', start_time, end_time }],
})

/** Opens the hub. Reads find the rows of `tables`, except that `first` has the answers to the first reads of a service. */
async function hubOver(tables: Record<string, Row[]>, first: Record<string, (Response | undefined)[]> = {}) {
  const fake = fakeApp({
    user,
    answer({ serviceName }) {
      const service = serviceName!.replace('_select', '')
      return first[service]?.length ? first[service].shift() : rows(...(tables[service] ?? []))
    },
  })
  return { ...fake, hub: await fake.open(WelHome) }
}

const shownBy = (hub: WelHome) =>
  hub.stuRegOnlineStep
    .map(({ step_no, status }) => step_no + (['done', 'open', 'locked'][status ?? 3] ?? '?'))
    .join(' ')

it.each([
  ['no data', {}, '1open 2locked 3locked 4locked'],
  ['the submitted information', informed, '1done 2open 3locked 4locked'],
  ['a running application', { ...informed, ...green('部门审核') }, '1done 2open 3locked 4locked 5locked'],
  ['a refused application', { ...informed, ...green('拒绝') }, '1done 2done 3open 4locked 5locked'],
  ['a payment beside an application', { ...paid, ...green('部门审核') }, '1done 2open 3done 4open 5locked'],
  ['a trip without companions', { ...housed, ...trip(0) }, '1done 2done 3done 4open'],
  ['all data', { ...housed, ...trip('1') }, '1done 2done 3done 4done'],
])('shows the right state of each step with %s', async (_, tables, expected) => {
  const { hub } = await hubOver(tables)
  expect(shownBy(hub)).toBe(expected)
})

it.each([
  ['can be submitted again', {}, '1done 2done 3open 4open'],
  [
    'can no longer be submitted after the end of the welcome period',
    during('2000-01-01', '2001-01-01'),
    '1done 2done 3done 4open',
  ],
])('a bed whose fee is perhaps not stored %s, and the trip can be entered', async (_, window, expected) => {
  const { app, open } = await hubOver({ ...housed, ...window })
  await app.notebook.put({ what: choice })
  expect(shownBy(await open(WelHome))).toBe(expected)
})

it('a bed whose fee is perhaps not stored can be submitted again, even if the account must be read first', async () => {
  const { app, open } = fakeApp({
    user: null,
    answer: ({ serviceName }) =>
      rows(...({ userService: [user], ...housed }[serviceName!.replace('_select', '')] ?? [])),
  })
  await app.stored.set('user_number', 'S8')
  await app.notebook.put({ what: choice })
  await app.stored.remove('user_number')
  expect(shownBy(await open(WelHome))).toBe('1done 2done 3open 4open')
})

it('each table is read with its own key and its own format of the year', async () => {
  const { asked } = await hubOver(housed)
  expect(asked.map(({ condition }) => condition?.map(({ value }) => value))).toEqual([
    undefined,
    ['S8'],
    ['宿舍选择开始时间', '6'],
    ['8', '6'],
    ['8'],
    ['S8', 6],
    ['8', 6],
    ['8'],
    ['8'],
  ])
})

it.each([
  ['before the welcome period', during('2998-01-01', '2999-01-01'), 1, '线上迎新暂未开放'],
  ['after the welcome period', during('2000-01-01', '2001-01-01'), 2, '线上迎新已经结束'],
  [
    'before the first day for choosing beds',
    { srv_public_calendar_time_plan_setting: [{ begin_time: '2999-01-01' }] },
    0,
    '根据学院安排，各位同学可在2999-01-01后进行在线宿舍选择!',
  ],
  [
    'with an empty plan for the beds',
    { srv_public_calendar_time_plan_setting: [{}] },
    0,
    ['SelectBedPage', {}],
  ],
])('the fees and the beds open a screen or say why not, %s', async (_, tables, isOpt, bed) => {
  const { hub, seen } = await hubOver({ ...paid, ...tables })
  for (const step of hub.stuRegOnlineStep.slice(1)) await hub.onlineClick(step)
  expect(seen).toEqual([['PayCostList', { isOpt }], bed, '请先完成前置步骤!'])
})

it('shows no state for steps that are still loading, and a retry reads what has failed', async () => {
  const payments = 'srv_fin_student_pay_statics_select'
  const { open, held, seen } = fakeApp({
    user,
    answer: ({ serviceName }) => (serviceName === payments ? hold : rows({ proc_state: '完成' })),
  })
  const hub = await open(WelHome)
  expect(shownBy(hub)).toBe('1done 2done 3? 4? 5?')
  for (const step of hub.stuRegOnlineStep.slice(2)) await hub.onlineClick(step)
  expect(seen).toEqual([])

  await held[0]!.release()
  expect(hub.status).toBe('catch')
  void hub.refreshLoaderIndex()
  await settled()
  await held[1]!.release(rows({ payment_status: '已缴清' }))
  expect([shownBy(hub), hub.status]).toEqual(['1done 2done 3done 4open 5locked', 'list'])
})

it.each([undefined, refusal('会话已失效')])(
  'does not open the beds before their first day, even if reading that day first returned %j',
  async (failure) => {
    const plans = 'srv_public_calendar_time_plan_setting'
    const tables = { ...paid, [plans]: [{ begin_time: '2999-01-01' }] }
    const { hub, seen, opened } = await hubOver(tables, { [plans]: [failure, failure] })
    const bed = hub.stuRegOnlineStep.find(({ step_name }) => step_name === '选择床位')!
    for (let tap = 0; tap < 2; tap++) await hub.onlineClick(bed)
    expect([opened, seen.at(-1)]).toEqual([[], '根据学院安排，各位同学可在2999-01-01后进行在线宿舍选择!'])
  },
)

it.each([undefined, refusal('会话已失效')])(
  'does not open the beds while reading the welcome period returns %j, nor after its end',
  async (failure) => {
    const tables = { ...paid, ...during('2000-01-01', '2001-01-01') }
    const failures = { srv_stu_new_register_set: [failure, failure] }
    const { hub, seen, opened } = await hubOver(tables, failures)
    expect(hub.status).toBe('catch')
    const bed = hub.stuRegOnlineStep.find(({ step_name }) => step_name === '选择床位')!
    for (let tap = 0; tap < 2; tap++) await hub.onlineClick(bed)
    expect([opened, seen.at(-1)]).toEqual([[], '线上迎新已经结束'])
  },
)

it.each([
  ['完善信息', 'srv_stu_new_register_set_select'],
  ['缴学杂费', 'srv_fin_new_actual_charge_amount_select'],
  ['选择床位', 'srv_public_calendar_time_plan_setting_select'],
])(
  'a tap on %s shows a loading indicator, and opens nothing after the hub was closed',
  async (name, awaited) => {
    const { open, held, seen, isLoading } = fakeApp({
      user,
      answer: ({ serviceName }) => (serviceName === awaited ? hold : rows()),
    })
    const hub = await open(WelHome)
    void hub.onlineClick({ step_no: 1, step_name: name, status: 1, des: '', icon: '' })
    await settled()
    expect(isLoading()).toBe(true)
    await hub.close()
    await held[0]!.release(rows())
    expect([seen, isLoading()]).toEqual([['closed'], false])
  },
)

it('a tap opens nothing if the user has gone back instead of waiting', async () => {
  const { app, open, held, opened } = fakeApp({
    user,
    answer: ({ serviceName }) => (serviceName === 'srv_stu_new_register_set_select' ? hold : rows()),
  })
  const hub = await open(WelHome)
  let goBack: (() => void) | undefined
  app.stage.whileLoading = (work, _, { onDismiss } = {}) => ((goBack = onDismiss), work)
  const tap = hub.onlineClick({ step_no: 1, step_name: '完善信息', status: 1, des: '', icon: '' })
  goBack!()
  await tap
  await held[0]!.release(rows())
  expect(opened).toEqual([])
})

it('offers a retry after the first read without a response, while the other reads continue', async () => {
  const { open, held } = fakeApp({ user, answer: () => hold })
  const hub = await open(WelHome)
  expect(hub.status).toBe('loading')
  await held[0]!.release()
  expect([hub.status, held.length]).toEqual(['catch', 2])
})

it('a pull on a slow network lets the steps load, and begins again only after a failure', async () => {
  const { open, held } = fakeApp({ user, answer: () => hold })
  const hub = await open(WelHome)
  await held[0]!.release(rows())
  await hub.pull()
  expect(held).toHaveLength(2)
  await held[1]!.release()
  void hub.pull()
  await settled()
  expect(held.at(-1)!.query).toEqual(held[0]!.query)
})

it('a completed on-site step stays completed while the hub loads again', async () => {
  const records = [rows({ step_no: 1 }), hold]
  const { open } = fakeApp({
    user,
    answer: {
      srv_stu_new_register_set_select: rows(...during('2000-01-01', '2001-01-01').srv_stu_new_register_set),
      srv_stu_new_register_step_select: rows({ registe_year: 6, step_serial_no: 1 }),
      srv_stu_new_register_record_select: () => records.shift(),
    },
  })
  const hub = await open(WelHome)
  void hub.refreshLoaderIndex()
  await settled()
  expect([records, hub.stuRegeditStep[0]!.isOver]).toEqual([[], 0])
})

it.each([
  ['srv_welcome_app_perfect_verification_select', 3],
  ['srv_fin_student_pay_statics_select', 3],
  ['srv_stu_new_register_record_select', 0],
  ['srv_stu_new_entrance_info_app_select', 0],
])('without a response from %s, the on-site step for the fees has the progress %i', async (lost, isOver) => {
  const { open, toasts } = fakeApp({
    user,
    answer: ({ serviceName }) => {
      if (serviceName === lost) return undefined
      if (serviceName === 'srv_stu_new_register_set_select')
        return rows(...during('2000-01-01', '2001-01-01').srv_stu_new_register_set)
      if (serviceName === 'srv_stu_new_register_step_select')
        return rows({ registe_year: 6, step_serial_no: 1, type: '缴费' })
      const found = (paid as Record<string, Row[]>)[serviceName!.replace('_select', '')]
      return found ? rows(...found) : { ...rows(), resultMessage: '没有查询到数据' }
    },
  })
  expect((await open(WelHome)).stuRegeditStep[0]!.isOver).toBe(isOver)
  expect(toasts).not.toContain('没有查询到数据')
})

it('after a step was completed, shows no state for it and for later steps until they are read again', async () => {
  const students = [rows(), hold]
  const { app, open, held } = fakeApp({
    user,
    answer: {
      srv_welcome_app_perfect_verification_select: rows({}),
      srv_fin_student_pay_statics_select: rows({ payment_status: '已缴清' }),
      srv_stu_student_info_basic_one_select: () => students.shift(),
      srv_stu_new_entrance_info_app_select: rows(),
    },
  })
  const hub = await open(WelHome)
  expect(shownBy(hub)).toBe('1done 2done 3open 4locked')
  app.events.publish('to_update_welcome_step')
  expect(shownBy(hub)).toBe('1done 2done 3? 4?')
  await settled()
  await held[0]!.release(rows(...housed.srv_stu_student_info_basic_one))
  expect(shownBy(hub)).toBe('1done 2done 3done 4open')
})

it('ignores the responses to a load that was superseded by a newer one', async () => {
  const check = 'srv_welcome_app_perfect_verification_select'
  const { app, open, held } = fakeApp({
    user,
    answer: (query) => (query.serviceName === check ? hold : rows()),
  })
  const hub = await open(WelHome)
  app.events.publish('to_update_welcome_step')
  await settled()
  await held[1]!.release(rows())
  await held[0]!.release(rows({}))
  expect(hub.stuRegOnlineStep[0]!.des).toBe('(待提交)')
})

it('closes without an account', async () => {
  const { open, seen } = fakeApp({ user: null })
  await open(WelHome)
  expect(seen).toEqual(['没有当前用户信息,或用户信息查询异常,请稍候再试!', 'closed'])
})
