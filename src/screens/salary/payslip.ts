// The lines of one payslip, and the format of their values.
import { textOf } from '../../backend/records'
import type { Edition } from './editions'
import type { Payslip } from './tables'

export interface SalaryColumn {
  columns: string
  /** The label. */
  desp: string
  num: string
}

export function linesOf(salaryItem: Payslip, { labels, defaults }: Edition): SalaryColumn[] {
  const columnsOf = Object.entries(labels) as [keyof Payslip, string][]
  return columnsOf.map(([columns, desp]) => ({
    columns,
    desp,
    num: textOf(salaryItem[columns]) || (defaults?.[columns] ?? '0.00'),
  }))
}

const textColumns = ['dept_number', 'user_disp', 'identity_no', 'remark']

/**
 * Formats a value with two decimals if it begins with a number, even one from a spreadsheet, such as "12,480.55".
 * Values with a "-", such as dates and negative amounts, are not changed.
 */
export function getFixNum({ columns, num }: Omit<SalaryColumn, 'desp'>): string {
  if (textColumns.includes(columns) || num.includes('-')) return num
  if (!num) return '-'
  const number = parseFloat(num.replace(/(\d),(?=\d)/g, '$1'))
  return Number.isFinite(number) ? number.toFixed(2) : num
}
