// Amounts are yuan, as numbers or as texts. WeChat alone reckons in whole fen.

/** "1,234.50", half a fen rounded up; "0.00" for what is no number. */
export function formatCurrency(value: number | string): string {
  const number = Number(String(value).replace(/[$,]/g, '')) || 0
  // The last digit makes up for fractions that a computer can't hold, such as 1.005.
  const cents = Math.floor(Math.abs(number) * 100 + 0.50000000001)
  const yuan = String(Math.floor(cents / 100)).replace(/\B(?=(\d{3})+$)/g, ',')
  return `${number < 0 ? '-' : ''}${yuan}.${String(cents % 100).padStart(2, '0')}`
}

/** What somebody typed, as the plain number that is checked, shown and sent; nothing when it is no amount. */
export function typedAmount(typed: string): string | undefined {
  // Neither "1e3" nor a comma in place of the point ("1,5") may turn into more than was meant.
  if (!/^\$?(\d+|\d{1,3}(,\d{3})+)?(\.\d*)?$/.test(typed.trim())) return undefined
  const amount = Number(formatCurrency(typed).replaceAll(',', ''))
  return amount > 0 && Number.isSafeInteger(Math.round(amount * 100)) ? String(amount) : undefined
}

export { fenOf } from '../../backend/money'
