// Which optional fee items are ticked and which are counted. The fee list and the fee detail have different rules.
import { yuanOf } from '../../backend/money'
import { isEmpty, isSameText, textOf } from '../../backend/records'
import type { Charge, OptionalCharge } from './tables'

/** An optional item with the state of its tick box. */
export interface Item extends OptionalCharge {
  checked: boolean
  /** Whether its amount is in the screen's sums. It can be, even without a tick. */
  isCounted: boolean
}

/** Only an item that is neither paid nor partly paid has a tick box. */
export const isPayable = ({ pay_status1 }: OptionalCharge) =>
  !['已缴', '未缴清'].includes(textOf(pay_status1))

export const isBinding = ({ whether_cancel }: OptionalCharge) => whether_cancel === '否'

const isTickedAtStart = (row: OptionalCharge) => isPayable(row) && row.is_select === '是'

/** The fee list counts all that the student is charged, paid or not. It leaves out items of the type "其他". */
export function listItems(optional: OptionalCharge[]): Item[] {
  return optional
    .filter(({ fin_type }) => fin_type !== '其他')
    .map((row) => {
      const checked = isTickedAtStart(row)
      return { ...row, checked, isCounted: checked || !isPayable(row) || isBinding(row) }
    })
}

/** The fee detail shows the items for everybody and for this major, and counts only those that are still to be paid. */
export function detailItems(rows: OptionalCharge[], major_id: unknown): Item[] {
  return rows
    .filter((row) => isEmpty(row.major_id) || isSameText(row.major_id, major_id))
    .map((row) => {
      const checked = isTickedAtStart(row)
      return { ...row, checked, isCounted: checked || row.pay_status1 === '未缴清' }
    })
}

export const counted = (items: Item[]) => items.filter(({ isCounted }) => isCounted)

/** Not rounded, because the fee detail rounds the total. */
export function chargeSum(rows: Charge[]): number {
  return rows.reduce((sum, { charge_amount }) => sum + (yuanOf(charge_amount) ?? 0), 0)
}

/** Returns the ids of the items to pay. After a refused untick, an item is included even before its tick returns. */
export function optionidsOf(items: Item[]): string {
  return counted(items)
    .filter((item) => isPayable(item) && item.id && textOf(item.id) !== '0')
    .map(({ id }) => id)
    .join('-')
}

/**
 * Returns whether to warn the student before the payment: if any item is unticked and any item is unpaid, not
 * necessarily the same one.
 */
export function isAnyLeftOut(items: Item[]): boolean {
  return items.some(({ checked }) => !checked) && items.some(({ pay_status }) => pay_status !== '已缴')
}
