import { isEmpty, textOf } from './records'

// Amounts arrive in yuan, as numbers, texts or null. Sums are made in whole fen, because 0.1 + 0.2 is not 0.3.

/**
 * Parses an amount as a server or a user writes it: 12.5, "12.50", "$8" or "1,250.50". Undefined if it can't be parsed,
 * such as "1,5", which may mean 1.5.
 */
export function yuanOf(amount: unknown): number | undefined {
  const text = textOf(amount).trim().replace('$', '')
  const isGrouped = /^-?\d{1,3}(,\d{3})+(\.\d*)?$/.test(text)
  const number = text ? Number(isGrouped ? text.replaceAll(',', '') : text) : NaN
  return Number.isFinite(number) ? number : undefined
}

/** Returns whole fen, half a fen rounded away from zero; 0 if the value is not a number. */
export function fenOf(yuan: unknown): number {
  const number = yuanOf(yuan) ?? 0
  // toPrecision removes the floating-point error: 1.005 * 100 is 100.49999999999999.
  const fen = Math.round(Number((Math.abs(number) * 100).toPrecision(15)))
  return number < 0 && fen ? -fen : fen
}

/** Returns the exact sum in yuan. A difference is `sumOf([price, -discount])`. */
export function sumOf(amounts: unknown[]): number {
  return amounts.reduce<number>((fen, amount) => fen + fenOf(amount), 0) / 100
}

/** Returns the exact price of a line in yuan. */
export function costOf(price: unknown, quantity: unknown): number {
  return Math.round(fenOf(price) * (Number(quantity) || 0)) / 100
}

/** "1234.50": two decimals, no digit grouping. */
export function twoDecimals(yuan: unknown): string {
  return (fenOf(yuan) / 100).toFixed(2)
}

/** Formats an amount, with the currency sign in front. A missing amount gives an empty text, not "0.00". */
export function priceText(yuan: unknown, sign = ''): string {
  return isEmpty(yuan) ? '' : sign + twoDecimals(yuan)
}

/** An amount in a form: no sign, no leading zeros, at most two decimals. The error message shows `words`. */
export const yuanPattern = {
  regex: '^(([1-9][0-9]*)|[0]|(([0]\\.\\d{1,2}|[1-9][0-9]*\\.\\d{1,2})))$',
  words: '数字，最多两位小数，如12.50',
}
