import { fenOf, twoDecimals } from '../../backend/money'

/**
 * Formats an amount as "1,234.50", and rounds half a fen up. Returns "0.00" for anything that is not a number.
 * No screen uses this.
 */
export function formatCurrency(value: number | string): string {
  return twoDecimals(value).replace(/\B(?=(\d{3})+\.)/g, ',')
}

/** Normalises typed input to the amount that is checked, shown and sent; undefined when it is invalid. */
export function typedAmount(typed: string): string | undefined {
  // "1e3" is a number too, but nobody means it.
  const fen = /^[$\d,.\s]+$/.test(typed) ? fenOf(typed) : 0
  return fen && Number.isSafeInteger(fen) ? String(fen / 100) : undefined
}
