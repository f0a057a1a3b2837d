import {
  after,
  allOf,
  datetime,
  entry,
  finder,
  hidden,
  input,
  lines,
  parts,
  pictures,
  plain,
  plainDetail,
  recordsOf,
  select,
  text,
  textarea,
  type Card,
} from '../../runtime'
import { amountRule, storedLines, yuan } from './applications'

// The invoices of an expense report: entered one by one, sent with the report, and listed below it.

const entered = {
  receipt_type: select('发票类型', ['普通发票', '专用发票']),
  receipt_no: input('发票编号'),
  receipt_time: datetime('开票时间'),
  fin_no: finder('费用类别', recordsOf('srv_fin_expense_type', 'fin_no', 'fin_name'), {
    fieldsMap4Finder: { fin_name: 'fin_name' },
  }),
  amount: yuan('金额', amountRule),
  file_url: pictures('发票图片'),
  remark: textarea('备注'),
}

const columns = {
  ...entered,
  /** The report's `id`. The servers use this misspelt name. */
  mian_id: text('主表id'),
  fin_name: text('费用类别'),
}
const family = { service: 'srv_fin_expense_detail_list', columns }

const caption = '报销明细'
const card: Card<keyof typeof columns> = {
  head: (row) => row.fin_name || row.fin_no || '费用类别:无', // an invoice needs no category
  second: [after('发票编号:', 'receipt_no'), after('金额:', 'amount')],
}

export const expenseReportDetAdd = entry({
  title: '费用报销明细新增',
  columns,
  fields: [...allOf(entered), ['fin_name', hidden]], // the line's card shows this name; it is not sent
})

export const newInvoices = lines({
  ...family,
  entry: 'expenseReportDetAdd',
  valueList: allOf(entered),
  by: { mian_id: 'id' },
  caption,
  card,
  noItems: '没有数据',
})

export const storedInvoices = parts({
  ...family,
  ...storedLines,
  by: { mian_id: 'id' },
  caption,
  card: { ...card, badge: plain('receipt_type') },
  detail: 'expenseReportDetDetail',
})

export const expenseReportDetDetail = plainDetail({
  ...family,
  title: '费用报销明细详情',
  fields: [
    'receipt_no',
    'receipt_type',
    'receipt_time',
    'fin_name',
    'fin_no',
    'amount',
    'file_url',
    'remark',
  ],
})
