// The lines of one payslip, and how their values read.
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
 * Two decimals for whatever begins with a number, which a spreadsheet may have written as "12,480.55". Dates and negative
 * amounts are known by their "-", and stay.
 */
export function getFixNum({ columns, num }: Omit<SalaryColumn, 'desp'>): string {
  if (textColumns.includes(columns) || num.includes('-')) return num
  if (!num) return '-'
  const number = parseFloat(num.replace(/(\d),(?=\d)/g, '$1'))
  return Number.isFinite(number) ? number.toFixed(2) : num
}
