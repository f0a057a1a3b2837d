import { textOf } from '../../backend/records'

// Amounts are in yuan, as numbers or as strings. Only WeChat takes whole fen.

/** "1,234.50", half a fen rounded up; "0.00" for what is no number. */
export function formatCurrency(value: number | string): string {
  const number = Number(String(value).replace(/[$,]/g, '')) || 0
  // The last digit compensates for floating-point error, as in 1.005.
  const cents = Math.floor(Math.abs(number) * 100 + 0.50000000001)
  const yuan = String(Math.floor(cents / 100)).replace(/\B(?=(\d{3})+$)/g, ',')
  return `${number < 0 ? '-' : ''}${yuan}.${String(cents % 100).padStart(2, '0')}`
}

/** An amount as a server or a user writes it, in yuan, such as "1,250.00"; undefined when it can't be read. */
export function yuanOf(amount: unknown): number | undefined {
  const text = textOf(amount).trim()
  // Rejects "1e3" and a decimal comma ("1,5"), which would parse as more than was meant.
  const isAmount = /\d/.test(text) && /^\$?(\d+|\d{1,3}(,\d{3})+)?(\.\d*)?$/.test(text)
  return isAmount ? Number(formatCurrency(text).replaceAll(',', '')) : undefined
}

/** Normalises typed input to the amount that is checked, shown and sent; undefined when it is invalid. */
export function typedAmount(typed: string): string | undefined {
  const amount = yuanOf(typed)
  return amount && Number.isSafeInteger(Math.round(amount * 100)) ? String(amount) : undefined
}
