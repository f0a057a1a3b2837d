import { textOf } from '../../backend/records'
import type { Cells } from '../../backend/tables'
import type { CartLine } from './tables'

// The reasons why a line can't be ordered, for the cart and the checkout.

/** Returns the message for a closed merchant, or undefined if the merchant is open. */
export function closureOf({
  merchant_name,
  merchant_state,
}: Cells<'merchant_name' | 'merchant_state'>): string | undefined {
  if (merchant_state === '正常') return undefined
  return `抱歉，您勾选的商家[${textOf(merchant_name)}]已经${textOf(merchant_state)}`
}

export const isShort = ({ supply_number, number }: CartLine) => Number(supply_number) < Number(number)
