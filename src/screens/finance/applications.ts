// What expense reports, borrowing and procurement have in common.
import { sumOf, yuanPattern } from '../../backend/money'
import { asc, textOf } from '../../backend/records'
import { input, type Expression, type Rules, type Scope } from '../../runtime'

/** Brings up the number keys, and as a filter asks for exactly that amount. */
export const yuan = (label: string, rules?: Rules) => input(label, rules, { inputType: 'number' })

export const amountRule: Rules = { required: true, pattern: yuanPattern }

/** An amount as people write it: "12,000", "¥500" or "5000元". Undefined when it can't be read. */
export function yuanIn(typed: unknown): number | undefined {
  const [, digits] =
    /^[¥￥]?\s*(\d{1,3}(?:[,，]\d{3})+(?:\.\d*)?|\d+(?:\.\d*)?|\.\d+)\s*元?$/.exec(textOf(typed).trim()) ?? []
  return digits === undefined ? undefined : Number(digits.replace(/[,，]/g, ''))
}

/** The sum of one column over the lines that a form has gathered. */
export const sumvalue =
  (column: string): Expression<number, never> =>
  ({ ctrl }) =>
    sumOf((ctrl.lines ?? []).map((line) => yuanIn(line[column])))

/** How a detail reads its lines. */
export const storedLines = {
  // The lines of one application are stored within the same second.
  orders: [asc('create_time'), asc('id')],
  pageSize: 100,
  // Until the record is read, `id` may be that of a to-do item, which would name another application's lines.
  enableExpr: ({ ctrl, record }: Scope<never>) => ctrl.isRecordRead && !!record.id,
}
