// The pie of a student's fees: owed, reduced and paid.
import { yuanOf } from '../../backend/money'
import { textOf } from '../../backend/records'
import type { PayStatics } from '../../campus/welcome/tables'

export interface Slice {
  name: string
  /** The start and the size of the slice, as fractions of a full turn, clockwise from the top. */
  start: number
  share: number
}

const captions = [
  ['to_pay_amount', '欠费金额:'],
  ['derate_amount', '减免金额:'],
  ['actual_money', '实缴金额:'],
] as const

/** After an overpayment, the amount owed is negative and counts as 0. If all amounts are 0, each slice is a third. */
export function slicesOf(statics: PayStatics): Slice[] {
  const parts = captions.map(([column, caption]) => {
    const amount = textOf(statics[column]) || '0'
    const yuan = yuanOf(amount)
    return { name: caption + (yuan === undefined ? '--' : amount), size: Math.max(yuan ?? 0, 0) }
  })
  const whole = parts.reduce((sum, { size }) => sum + size, 0)
  let start = 0
  return parts.map(({ name, size }) => {
    const slice = { name, start, share: whole ? size / whole : 1 / parts.length }
    start += slice.share
    return slice
  })
}
