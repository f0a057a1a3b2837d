import { expect, it } from 'vitest'
import { eq } from '../../backend/records'
import { userListJson } from '../../backend/userList'
import { actionsAt, isDisabled } from '../../runtime/actions'
import { pickRecord } from '../../runtime/pickers'
import { fakeApp, rows } from '../../testing/fakeApp'
import * as screens from './documents'
import { OfficialDetail } from './OfficialDetail'
import { handdate, handoffice, handpeople } from './paper'

const template = {
  edoc_no: 'MB1',
  template_name: '红头',
  post_office: '学院',
  number: '〔1〕',
  suffix: '文件',
}
const departments = ['deptService_select', 'deptService_select']

it.each([
  ['dresk', departments, { template_name: 'MB1' }],
  ['tavro', departments, { template_name: 'MB1' }],
  ['pelmo', [], { template_name: '红头', post_office: '学院', post_number: '〔1〕', suffix: '文件' }],
] as const)(
  'a dispatch at %s sends the template as that school stores it, and no untouched field',
  async (school, reads, sent) => {
    const { open, asked, written } = fakeApp({ replies: { modal: [template] } })
    const form = await open(screens[`${school}ElecDocInfoAdd`])
    expect(asked.map(({ serviceName }) => serviceName)).toEqual(['srv_oa_elec_doc_templet_select', ...reads])
    form.field('title').value = '放假'
    await pickRecord(form.field('template_name'))
    await form.onActionClick('apply')
    expect(form.field('template_name').getDispValue()).toBe('红头')
    expect(written('srv_oa_elec_doc_dispatching')).toEqual([{ title: '放假', ...sent }])
  },
)

it('picking another template clears the values of the first one, but keeps what the user has typed', async () => {
  const bare = { template_name: '便函', post_office: null, number: '', suffix: '函' }
  const form = await fakeApp({ replies: { modal: [template, bare] } }).open(screens.pelmoElecDocInfoAdd)
  await pickRecord(form.field('template_name'))
  form.field('post_office').value = '教务处'
  await pickRecord(form.field('template_name'))
  expect(form.record).toMatchObject({ post_office: '教务处', post_number: '', suffix: '函' })
})

it.each(['dresk', 'tavro', 'pelmo'] as const)('%s accepts no document without a title', async (school) => {
  expect((await fakeApp().open(screens[`${school}ElecDocInfoAdd`])).check()).toBe(false)
})

it("pelmo's list filters only by the name of a picked template", async () => {
  const { open, asked } = fakeApp({ replies: { modal: [template] } })
  const list = await open(screens.pelmoElecDocInfoList)
  await pickRecord(list.field('template_name'))
  await list.onActionClick('reload')
  expect(asked.at(-1)!.condition).toEqual([eq('template_name', '红头')])
})

it("on pelmo's edit form, another template leaves the document its number", async () => {
  const answer = rows({ id: 3, template_name: '便函', post_number: '〔2026〕9号' })
  const { open } = fakeApp({
    answer: { srv_oa_elec_doc_dispatching_select: answer },
    replies: { modal: [template] },
  })
  const form = await open(screens.pelmoElecDocInfoUpdate, { id: 3 })
  await pickRecord(form.field('template_name'))
  expect(form.record).toMatchObject({ template_name: '红头', post_number: '〔2026〕9号' })
})

it("tavro's detail hides the classification and the people, and has no preview", async () => {
  const screen = await fakeApp().open(screens.tavroElecDocInfoDetail, { id: 3 })
  const labels = screen.fields.map(({ info }) => info.label)
  expect(['发至', '密级', '审批人', '分送对象', '抄送'].filter((label) => labels.includes(label))).toEqual([
    '发至',
  ])
  expect(actionsAt(screen, 'button')).toEqual(['approveLink', 'procInfoLink'])
})

it('an edited document continues the same process, and sends only the editable fields that were changed', async () => {
  const row = {
    id: 3,
    proc_instance_no: 'P1',
    biz_no: 'B1',
    title: '旧',
    content: '<p>文</p>',
    proc_state: '待提交',
  }
  const { open, asked, seen } = fakeApp({ answer: () => rows(row) })
  const form = await open(screens.dreskElecDocInfoUpdate, row)
  Object.assign(form.record, { title: '新', literalOptions: '2', proc_state: '完成' })
  await form.onActionClick('updated')
  const { data, condition, proc_instance_no } = asked.at(-1)!
  expect([data, condition, proc_instance_no]).toEqual([{ title: '新', biz_no: 'B1' }, [eq('id', 3)], 'P1'])
  expect(seen).toEqual(['是否确认提交?', 'closed'])
})

it('an edited document is sent only with its process number, so that it never starts a second process', async () => {
  const { open, asked } = fakeApp({ answer: { srv_oa_elec_doc_dispatching_select: rows({ id: 3 }) } })
  expect(isDisabled(await open(screens.tavroElecDocInfoUpdate, { id: 3 }), 'updated')).toBe(true)
  const form = await open(screens.tavroElecDocInfoUpdate, { id: 3, proc_instance_no: 'P1', biz_no: 'B1' })
  await form.onActionClick('updated')
  expect(asked.at(-1)).toMatchObject({ proc_name: 'proc-oa-elec-doc-dispatching', proc_instance_no: 'P1' })
})

it('without an id, no document is read or submitted', async () => {
  const { open, asked } = fakeApp()
  await open(OfficialDetail)
  await open(screens.pelmoElecDocInfoDetail)
  expect(isDisabled(await open(screens.pelmoElecDocInfoUpdate), 'updated')).toBe(true)
  expect(asked.map(({ serviceName }) => serviceName)).toEqual(['srv_oa_elec_doc_templet_select'])
})

it.each([
  ['甲/乙/丙/丁/戊', ['甲', '乙', '丙', '丁']],
  ['甲//乙', ['甲', '', '乙']],
  [null, []],
])('the issuing offices "%s" are shown as %j', (text, names) => {
  expect(handoffice(text).map(({ name }) => name)).toEqual(names)
})

it.each([
  ['2019-05-01', '2019年5月1日'],
  ['2019-12-31 23:30:00', '2019年12月31日'],
  ['下周一', '下周一'],
  [null, '2020年1月9日'],
])('the sending time "%s" is shown as "%s"', (text, line) => {
  expect(handdate(text, new Date(2020, 0, 9))).toBe(line)
})

it.each([
  [
    userListJson([
      { user_number: '1', user_disp: '甲' },
      { user_number: '2', user_disp: '乙' },
    ]),
    '甲 乙 ',
  ],
  ['{"data":[]}', ''],
  ['各部门', '各部门'],
  ['{"data": 各部门', '{"data": 各部门'],
  [null, ''],
])('the recipients %s are shown as "%s"', (text, names) => {
  expect(handpeople(text)).toBe(names)
})
