import { expect, it } from 'vitest'
import { eq } from '../../backend/records'
import type { DeclaredScreen } from '../../runtime'
import { pickRecord } from '../../runtime/pickers'
import { fakeApp, hold, refusal, rows, settled } from '../../testing/fakeApp'
import * as screens from './visits'

const service = 'srv_oa_reception_ofc_rcpt_apply'
const labelsOf = ({ fields }: DeclaredScreen) => fields.map(({ info }) => info.label)

const usual = {
  people: ['接待负责人', '负责人联系方式'],
  optional: ['来访前的安排', '接待中的安排', '离开时安排'],
  applicant: { apply_user: 'T1' },
}
const editions = [
  { ...usual, tag: 'pelmo' },
  { ...usual, tag: 'tavro', people: ['接待工作人员', '联系电话'], optional: ['接待中的安排', '审核状态'] },
  { ...usual, tag: 'dersk', applicant: {} },
] as const

it.each(editions)(
  '$tag has its own labels, fields and applicant',
  async ({ tag, people, optional, applicant }) => {
    const { open, written, toasts } = fakeApp({
      replies: {
        modal: [
          { user_number: 'T2', user_disp: '李' },
          { dept_number: 'D02', dept_name: '后勤处' },
        ],
      },
    })
    for (const kind of ['List', 'Add', 'Detail'] as const) {
      const labels = labelsOf(await open(screens[`${tag}VisitingApply${kind}`]))
      expect(labels.filter((label) => /负责人|工作人员|电话/.test(label))).toEqual(people)
    }

    const form = await open(screens[`${tag}VisitingApplyAdd`])
    expect(labelsOf(form).filter((label) => /[的时]安排|状态/.test(label))).toEqual(optional)
    await form.onActionClick('apply')
    expect(toasts).toEqual(['请检查输入！'])
    const host = tag === 'tavro' ? [] : ['接待负责人: 必须选择']
    expect(form.fields.map(({ message }) => message).filter(Boolean)).toEqual([
      ...host,
      `${people[1]}必须输入`,
    ])

    await pickRecord(form.field('recepter'))
    await pickRecord(form.field('expense_belong_to'))
    Object.assign(form.record, { recepter_phone: '8001', proc_state: '完成' })
    await form.onActionClick('apply')
    expect(written(service)).toEqual([
      { ...applicant, recepter: 'T2', recepter_phone: '8001', expense_belong_to: 'D02' },
    ])
  },
)

it.each(editions)(
  'the form of $tag sends fourteen reads once, and offers the cached choices',
  async ({ tag }) => {
    const { app, open, asked } = fakeApp()
    const choices = [{ value: '1', disp: '需要' }]
    app.dictionary.lists.set({ NoFollow: choices })
    const form = await open(screens[`${tag}VisitingApplyAdd`])
    form.ionViewWillEnter()
    await settled()
    const readsOf = (name: string) => asked.filter(({ serviceName }) => serviceName === `${name}_select`)
    expect([asked.length, readsOf('srv_user_disp').length, readsOf('deptService').length]).toEqual([14, 2, 2])
    expect(readsOf('srv_sys_dictionary')[9]).toMatchObject({
      condition: [eq('type', 'NoFollow'), eq('parent', 'root')],
      page: { pageNo: 1, rownumber: 15 },
      sourceType: 'dic',
    })
    expect(form.field('gift').options).toEqual(choices)
  },
)

it.each([
  [refusal('人数太多'), '人数太多'],
  [undefined, '没有收到答复，请先查看申请是否已经提交'],
])(
  'an application is sent once after a double tap, and the response %j leaves the form as it was',
  async (answer, text) => {
    const { open, held, seen } = fakeApp({ answer: { [service]: hold } })
    const form = await open(screens.pelmoVisitingApplyAdd)
    Object.assign(form.record, { recepter: 'T2', recepter_phone: '8001' })
    void form.onActionClick('apply')
    void form.onActionClick('apply')
    await settled()
    await held[0]!.release(answer)
    expect([held.length, seen, form.record.recepter_phone]).toEqual([1, [text], '8001'])
  },
)

it('list and detail are read again on return, and the approval form gets the process and the record', async () => {
  const row = { id: 3, proc_instance_no: 'P1', biz_no: 'B1' }
  const { open, asked, opened } = fakeApp({ answer: () => rows({ ...row, proc_name: 'visit' }) })
  const list = await open(screens.tavroVisitingApplyList)
  expect(asked).toHaveLength(1)
  const detail = await open(screens.tavroVisitingApplyDetail, row)
  list.ionViewWillEnter()
  detail.ionViewWillEnter()
  await settled()
  expect(asked.filter(({ serviceName }) => serviceName === `${service}_select`)).toHaveLength(4)
  await detail.onActionClick('approveLink')
  expect(opened).toEqual([
    ['ApprovalPage', { proc_instance_no: 'P1', proc_name: 'visit', id: 3, previousPage: detail }],
  ])
})
