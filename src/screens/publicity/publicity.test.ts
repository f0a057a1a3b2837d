import { describe, expect, it } from 'vitest'
import { eq } from '../../backend/records'
import type { DeclaredScreen } from '../../runtime'
import { actionsAt, isDisabled } from '../../runtime/actions'
import { fakeApp, rows, settled, teacher } from '../../testing/fakeApp'
import * as led from './led'
import * as news from './newsGathering'

const user = { ...teacher, dept_number: 'D01', dept_name: '信息中心' }
const applicant = { applicant_id: 'T1', apply_dept_id: 'D01' }
const process = { id: 9, proc_instance_no: 'P1', biz_no: 'B1' }
const times = { begin_time: '2019-05-01 08:30:00', end_time: '2019-05-01 17:00:00' }
const shownOnly = {
  user_disp: '王',
  dept_name: '信息中心',
  create_user: 'T1',
  create_time: '2019-04-01 09:00:00',
}

const messagesOf = ({ fields }: DeclaredScreen) => fields.map(({ message }) => message).filter(Boolean)
const choicesOf = (screen: DeclaredScreen, name: string) => screen.field(name).options.map(({ disp }) => disp)

const timesMissing = ['发布开始时间: 必须选择', '发布结束时间: 必须选择']

describe.each([
  { school: 'Pelmo', applicantShows: 'T1', places: [], missing: ['发布地点必须输入'], type: {}, reads: 2 },
  {
    school: 'Tavro',
    applicantShows: '王',
    places: ['校门'],
    missing: [' 发布地点: 必须选择', '类型: 必须选择', ...timesMissing],
    type: { type: '2' },
    reads: 4,
  },
  {
    school: 'Dresk',
    applicantShows: '王',
    places: ['1号教学楼', '2号教学楼'],
    missing: timesMissing,
    type: {},
    reads: 2,
  },
] as const)('an LED application at $school', ({ school, applicantShows, places, missing, type, reads }) => {
  const service = 'srv_oa_publicity_led_apply'
  const typed = { applicant_phone: '8001', location: '1', play_requirements: '滚动', ...type }

  it('is checked and sent by the rules of that school', async () => {
    const { app, open, asked, written } = fakeApp({ user })
    app.dictionary.lists.set({ ledLocation: [{ value: '1', disp: '校门' }] })
    const form = await open(led[`ledApplyAdd${school}`])
    expect(asked).toHaveLength(reads)
    expect(form.field('applicant_id').getDispValue()).toBe(applicantShows)
    expect(choicesOf(form, 'location')).toEqual(places)
    expect(messagesOf(form)).toEqual(['联系方式必须输入', ...missing, ' 播放要求: 必须输入'])
    Object.assign(form.record, typed, times)
    await form.onActionClick('apply')
    expect(written(service)).toEqual([{ ...applicant, ...typed, ...times }])
  })

  it('is resubmitted with the columns that its edit form cannot change', async () => {
    const stored = { ...applicant, ...typed, ...times, play_content: '<p>文</p>', remark: '急' }
    const { open, asked, seen } = fakeApp({
      answer: () => rows({ ...stored, ...process, ...shownOnly, step_no: -1 }),
    })
    const form = await open(led[`ledApplyUpdate${school}`], process)
    expect(actionsAt(form, 'button')).toEqual(school === 'Pelmo' ? ['updated'] : ['reset', 'updated'])
    await form.onActionClick('updated')
    expect(asked.at(-1)).toMatchObject({
      condition: [eq('id', 1)],
      proc_instance_no: 'P1',
      proc_name: 'proc-oa-publicity-led-apply',
    })
    expect(asked.at(-1)!.data).toEqual({ ...stored, biz_no: 'B1' })
    expect(seen).toEqual(['是否确认提交?', 'closed'])
  })
})

it('a list reads the words on its cards again if their read at the start of the app failed', async () => {
  const { app, open } = fakeApp({
    user: null,
    answer: { srv_sys_dictionary_select: rows({ type: 'ledLocation', value: '1', dic_item_ch: '校门' }) },
  })
  await open(led.ledApplyListTavro)
  await settled()
  expect(app.dictionary.getDictDisp('ledLocation', '1')).toBe('校门')
})

it('a user without a department cannot apply for an LED screen', async () => {
  const form = await fakeApp().open(led.ledApplyAddPelmo)
  expect(messagesOf(form)).toContain('申请部门名称必须输入')
})

it('a reset does not clear the applicant, which the user could not enter again', async () => {
  const { open, asked } = fakeApp({
    answer: () => rows({ ...process, ...applicant, remark: '急' }),
  })
  const form = await open(led.ledApplyUpdateDresk, process)
  await form.onActionClick('reset')
  await form.onActionClick('updated')
  expect(asked.at(-1)!.data).toMatchObject({ ...applicant, remark: null })
})

const shootings = { coverage: ['摄影', '摄像', '摄影和摄像'], attendees: ' 拟出席活动部门及领导: 必须输入' }

describe.each([
  { school: 'Pelmo', ...shootings },
  {
    school: 'Tavro',
    coverage: ['文字记者', '摄影记者', '文字记者和摄影记者'],
    attendees: '出席领导: 必须输入',
  },
  { school: 'Dresk', ...shootings },
] as const)('news coverage at $school', ({ school, coverage, attendees }) => {
  const typed = {
    applicant_phone: '13800000001',
    active_address: '礼堂',
    activity_subject: '典礼',
    attend_activities: '校长',
  }

  it('has the choices and messages of that school, and requires both times', async () => {
    const { open, written, toasts } = fakeApp({ user })
    const form = await open(news[`collectingEditingApplyAdd${school}`])
    expect(choicesOf(form, 'photography_type')).toEqual(coverage)
    expect(messagesOf(form).slice(-2)).toEqual([' 活动主题: 必须输入', attendees])
    Object.assign(form.record, typed, { begin_time: times.begin_time })
    await form.onActionClick('apply')
    expect(toasts).toEqual(['请检查输入！'])
    Object.assign(form.record, times)
    await form.onActionClick('apply')
    expect(written('srv_oa_publicity_newsgather_apply')).toEqual([{ ...applicant, ...typed, ...times }])
  })

  it('is resubmitted with the numbers of the applicant and the department, but without their names', async () => {
    const stored = { ...applicant, ...typed, ...times, main_activities: '<p>文</p>', need_dispatch: '车' }
    const { open, asked } = fakeApp({ answer: () => rows({ ...stored, ...process, ...shownOnly }) })
    await (await open(news[`collectingEditingApplyUpdate${school}`], process)).onActionClick('updated')
    expect(asked.at(-1)!.data).toEqual({ ...stored, biz_no: 'B1' })
  })
})

it.each([
  ['19800000001', true],
  ['12800000001', false],
  ['1380000000', false],
])('the phone number %s is accepted for news coverage: %s', async (number, passes) => {
  const phone = (await fakeApp().open(news.collectingEditingApplyAddPelmo)).field('applicant_phone')
  phone.value = number
  expect(phone.message).toBe(passes ? '' : '联系方式必须符合格式: 手机号码')
})

describe.each(['Pelmo', 'Tavro', 'Dresk'] as const)('at %s', (school) => {
  const screens = { ...led, ...news }

  it.each([
    ['ledApply', { approval_turn_isshow: 'no' }],
    ['collectingEditingApply', {}],
  ] as const)(
    '%s reads its data again on return, and passes %j to the approval form',
    async (family, told) => {
      const { open, asked, opened } = fakeApp({ answer: () => rows(process) })
      const update = await open(screens[`${family}Update${school}`])
      expect([asked, isDisabled(update, 'updated')]).toEqual([[], true])
      const list = await open(screens[`${family}List${school}`])
      const detail = await open(screens[`${family}Detail${school}`], process)
      list.ionViewWillEnter()
      detail.ionViewWillEnter()
      await settled()
      expect(asked).toHaveLength(8) // rows, record, authority and process instance, each twice
      await detail.onActionClick('approveLink')
      expect(opened).toEqual([['ApprovalPage', { proc_instance_no: 'P1', ...told, previousPage: detail }]])
    },
  )
})
