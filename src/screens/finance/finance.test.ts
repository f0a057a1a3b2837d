import { describe, expect, it } from 'vitest'
import { desc, eq, type Row } from '../../backend/records'
import { isDisabled } from '../../runtime/actions'
import { pickRecord } from '../../runtime/pickers'
import { fakeApp, hold, refusal, rows, settled, teacher } from '../../testing/fakeApp'
import { yuanIn } from './applications'
import { borrowMoneyAdd } from './borrowing'
import { departmentName } from './departmentName'
import { expenseReportAdd, expenseReportDetail, expenseReportUpdate } from './expenses'
import { expenseReportDetAdd, expenseReportDetDetail } from './invoices'
import { procurementApplyAdd, procurementApplyDetail, procurementApplyUpdate } from './procurement'
import { procurementApplyListAdd, procurementApplyListDetail } from './purchases'

const user = { ...teacher, dept_number: 'D1', dept_name: '信息中心', mobile: '138' }
const started = { state: 'SUCCESS', proc_instance_no: 'P1', biz_no: 'B1' }
const returned = { id: 5, proc_instance_no: 'P1', biz_no: 'B1', proc_state: '待提交' }
const starts = (asked: Row[]) => asked.filter(({ queryMethod }) => queryMethod === 'startProc')

describe.each([
  ['借款金额', borrowMoneyAdd, 'borrow_amount'],
  ['金额', expenseReportDetAdd, 'amount'],
])('the rule for %s', (label, Form, name) => {
  const malformed = `${label}必须符合格式: 数字，最多两位小数，如12.50`
  it.each([
    [['0', '7', '120', '0.5', '0.25', '12.50', '0.00'], ''],
    [['012', '00', '1.', '.5', '12.345', '-3', '1,000', '1 '], malformed],
    [[''], `${label}必须输入`],
  ])('answers %j with "%s"', async (amounts, message) => {
    const field = (await fakeApp().open(Form)).field(name)
    for (const amount of amounts) {
      field.value = amount
      expect(field.message, amount).toBe(message)
    }
  })
})

it.each([
  ['12,000', 12000],
  ['1，234，567.5', 1234567.5],
  ['5000元', 5000],
  ['¥ 0.5', 0.5],
  [80, 80],
  ['约5000', undefined],
  ['1,5', undefined],
  [null, undefined],
])('the amount %j is read as %j', (typed, yuan) => expect(yuanIn(typed)).toBe(yuan))

it('an application to borrow money does not send the handler and the decision records', async () => {
  const { open, written } = fakeApp({ user })
  const form = await open(borrowMoneyAdd)
  Object.assign(form.filters, { borrow_amount: '12.3', handle_user: '校长', handle_record: '已同意' })
  await form.onActionClick('apply')
  expect(written('srv_fin_borrow_money')).toEqual([
    { borrow_user: 'T1', borrow_dept: '信息中心', borrow_amount: '12.3' },
  ])
})

describe('an expense report', () => {
  it('is not submitted without an invoice', async () => {
    const { open, asked, seen } = fakeApp({ user })
    await (await open(expenseReportAdd)).onActionClick('apply')
    expect([starts(asked), seen]).toEqual([[], ['请添加报销明细']])
  })

  it('is sent once after a double tap, together with its lines, and keeps them after a refusal', async () => {
    const modal = [
      { amount: '0.1', fin_no: 'F1', fin_name: '交通费' },
      undefined,
      { amount: '9' },
      { amount: '0.2' },
    ]
    const { open, asked, held, seen } = fakeApp({
      user,
      replies: { modal },
      answer: { srv_fin_expense_report: hold },
    })
    const form = await open(expenseReportAdd)
    while (modal.length) await form.onActionClick('addchild')
    await form.onActionClick('deleteDetailList', form.lines![1])
    Object.assign(form.filters, {
      is_business_trip: '普通报销',
      apply_no: 'T9',
      is_borrow_money: '有',
      borrow_money_no: 'J1',
    })

    void form.onActionClick('apply')
    void form.onActionClick('apply')
    await settled()
    await held[0]!.release(refusal('发票重复'))
    void form.onActionClick('apply')
    await settled()
    await held[1]!.release(started)

    const data = {
      operator_id: 'T1',
      expense_dept_name: '信息中心',
      is_business_trip: '普通报销',
      is_borrow_money: '有',
      borrow_money_no: 'J1',
      expense_amount: 0.3,
      child_data_list: [
        {
          serviceName: 'srv_fin_expense_detail_list',
          interfaceName: 'add',
          queryMethod: 'commonAdd',
          condition: [],
          depend_keys: [{ type: 'column', depend_key: 'id', add_col: 'mian_id' }],
          data: [{ amount: '0.1', fin_no: 'F1' }, { amount: '0.2' }],
        },
      ],
    }
    expect(starts(asked).map((start) => start.data)).toEqual([data, data])
    expect(seen.slice(-3)).toEqual([
      '发票重复',
      ['ProcDetailPage', { proc_instance_no: 'P1', biz_no: 'B1' }],
      'closed',
    ])
    expect((await open(expenseReportAdd)).field('expense_amount').value).toBe(0)
  })

  it('takes over the borrowed amount when the user picks another borrowing in the edit form', async () => {
    const { open } = fakeApp({
      replies: { modal: [{ borrow_no: 'JK2', borrow_amount: 500 }] },
      answer: () => rows({ ...returned, borrow_money_no: 'JK1', borrow_no: 'JK1', loan_amount: 3000 }),
    })
    const form = await open(expenseReportUpdate, returned)
    await pickRecord(form.field('borrow_money_no'))
    expect(form.record).toMatchObject({ borrow_money_no: 'JK2', borrow_no: 'JK2', loan_amount: 500 })
  })

  it("offers only the applicant's own borrowings, newest first", async () => {
    const { open, asked } = fakeApp({ user, replies: { modal: (_, picker) => void picker!.search('') } })
    const form = await open(expenseReportAdd)
    await pickRecord(form.field('borrow_money_no'))
    await settled()
    expect(asked.at(-1)).toMatchObject({
      order: [desc('create_time')],
      relation_condition: { data: [eq('borrow_user', 'T1')] },
    })
    form.field('operator_id').value = ''
    asked.length = 0
    await pickRecord(form.field('borrow_money_no'))
    await settled()
    expect(asked).toEqual([]) // without an applicant, nobody's borrowings are read
  })

  it('clears the trip and the borrowing when the user states in the edit form that there is none', async () => {
    const trip = { apply_no: 'CC1', a_no: 'CC1' }
    const borrowing = { borrow_money_no: 'JK1', borrow_no: 'JK1', loan_amount: 3000, repayment_amount: 0 }
    const choices = { is_business_trip: '出差报销', is_borrow_money: '有' }
    const { open, written } = fakeApp({
      answer: () => rows({ ...returned, ...trip, ...borrowing, ...choices }),
    })
    const form = await open(expenseReportUpdate, returned)
    Object.assign(form.record, { is_business_trip: '普通报销', is_borrow_money: '没有' })
    await form.onActionClick('updated')
    expect(written('srv_fin_expense_report')).toMatchObject([
      { apply_no: null, a_no: null, borrow_money_no: null, borrow_no: null, loan_amount: null },
    ])
  })
})

describe('procurement', () => {
  it('reports the first empty field of a line, and accepts letters as a count', async () => {
    const { open, seen } = fakeApp()
    const entry = await open(procurementApplyListAdd, {
      apply_user: 'T1',
      apply_dept: 'D1',
      apply_dept_name: '信息中心',
    })
    const typed = {
      apply_goods_name: '纸',
      apply_count: 'abc',
      metering_unit: ' ',
      storage_place: '库',
      predict_money: '0',
      requirements: '用',
    }
    for (const [name, value] of Object.entries(typed)) {
      await entry.onActionClick('return')
      entry.field(name).value = value
    }
    await entry.onActionClick('return')
    expect(seen).toEqual([
      '申请物资名称不能为空!',
      '申请数量不能为空!',
      '计量单位不能为空!',
      '存放地点不能为空!',
      '预计占用金额不能为空!',
      '物资用途及特殊要求不能为空!',
      ['closed', { ...typed, apply_name: 'T1', apply_dept: 'D1' }],
    ])
  })

  it('can be submitted after a line was added, even if it was deleted again and without a permission', async () => {
    const { open, written } = fakeApp({
      user,
      withheld: ['srv_fin_procurement_apply_add'],
      replies: { modal: [{ predict_money: '很多' }] },
    })
    const form = await open(procurementApplyAdd)
    expect(isDisabled(form, 'apply')).toBe(true)
    await form.onActionClick('addchild')
    expect(form.field('predict_money').value).toBe(0)
    await form.onActionClick('deleteDetailList', form.lines![0])
    expect(isDisabled(form, 'apply')).toBe(false)
    await form.onActionClick('apply')
    expect(written('srv_fin_procurement_apply')).toEqual([
      { apply_user: 'T1', apply_dept: 'D1', employ_dept: 'D1', telephone: '138', predict_money: 0 },
    ])
  })

  it.each([
    ['D1', '信息中心'],
    [7, '财务处'],
    ['7', '7'],
    ['D9', 'D9'],
    ['', ''],
    [null, null],
  ])('shows the department %j as %j', (number, shown) => {
    const stored = [
      { dept_number: '', dept_name: '无' },
      { dept_number: 'D1', dept_name: '信息中心' },
      { dept_number: '07', dept_name: '财务处' },
    ]
    expect(departmentName(number, stored)).toBe(shown)
  })
})

describe('the id in a request', () => {
  it.each([
    ['srv_fin_expense_report', 'proc-fin-expense-report', expenseReportUpdate],
    ['srv_fin_procurement_apply', 'proc-fin-procurement-apply', procurementApplyUpdate],
  ])(
    'that resubmits %s (%s) is that of the opened record, even if the user has edited it',
    async (service, proc_name, Form) => {
      const { open, asked, seen } = fakeApp({
        answer: ({ serviceName }) => rows(serviceName === `${service}_select` ? returned : { step_no: -1 }),
      })
      const form = await open(Form, returned)
      form.record.id = '6'
      await form.onActionClick('updated')
      expect(starts(asked)).toEqual([
        {
          serviceName: service,
          interfaceName: 'add',
          queryMethod: 'startProc',
          proc_name,
          proc_instance_no: 'P1',
          condition: [eq('id', 5)],
          data: { biz_no: 'B1' },
        },
      ])
      expect(seen).toEqual(['是否确认提交?', 'closed'])
    },
  )

  it.each([
    ['an invoice', expenseReportDetDetail],
    ['a purchase', procurementApplyListDetail],
  ])('that reads %s is sent instead of the process number', async (_, Detail) => {
    const { open, asked } = fakeApp()
    await open(Detail, returned)
    expect(asked.find(({ queryMethod }) => queryMethod === 'selectOne')!.condition).toEqual([eq('id', 5)])
  })

  it('that reads lines or purchasers is never the id of the to-do item that the user has opened', async () => {
    const { open, asked, seen } = fakeApp()
    const todo = { id: 77, proc_instance_no: 'P1' }
    await open(expenseReportDetail, todo)
    await (await open(procurementApplyDetail, todo)).onActionClick('approveLink')
    expect(JSON.stringify([asked, seen])).not.toContain('77')
  })
})
