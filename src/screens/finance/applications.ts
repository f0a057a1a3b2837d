// Shared by expense reports, borrowing and procurement.
import { sumOf, yuanPattern } from '../../backend/money'
import { asc, textOf } from '../../backend/records'
import { input, type Expression, type Rules, type Scope } from '../../runtime'

/** An input for an amount: it opens the number keyboard, and as a filter it matches only the exact amount. */
export const yuan = (label: string, rules?: Rules) => input(label, rules, { inputType: 'number' })

export const amountRule: Rules = { required: true, pattern: yuanPattern }

/** Parses an amount as users type it: "12,000", "¥500" or "5000元". Returns undefined if that fails. */
export function yuanIn(typed: unknown): number | undefined {
  const [, digits] =
    /^[¥￥]?\s*(\d{1,3}(?:[,，]\d{3})+(?:\.\d*)?|\d+(?:\.\d*)?|\.\d+)\s*元?$/.exec(textOf(typed).trim()) ?? []
  return digits === undefined ? undefined : Number(digits.replace(/[,，]/g, ''))
}

/** Computes the sum of one column over the lines that the user has added to a form. */
export const sumvalue =
  (column: string): Expression<number, never> =>
  ({ ctrl }) =>
    sumOf((ctrl.lines ?? []).map((line) => yuanIn(line[column])))

/** How a detail screen reads the lines of an application. */
export const storedLines = {
  // Sorted by `id` too, because the lines of one application are stored within the same second.
  orders: [asc('create_time'), asc('id')],
  pageSize: 100,
  // Until the record is read, `id` may be that of a to-do item, which would select another application's lines.
  enableExpr: ({ ctrl, record }: Scope<never>) => ctrl.isRecordRead && !!record.id,
}
