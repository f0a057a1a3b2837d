import type { Credits } from './tables'

/** Returns the sum of the credits of all terms, or undefined if no term is known. */
export function creditSum(terms: Credits[] = []): number | undefined {
  if (!terms.length) return undefined
  const sum = terms.reduce((sum, term) => sum + (Number(term.course_credit_total) || 0), 0)
  return Number(sum.toPrecision(12)) // removes the floating-point error: 0.1 + 0.2 is not 0.3
}
