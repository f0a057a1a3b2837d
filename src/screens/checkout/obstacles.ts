import { textOf } from '../../backend/records'
import type { Cells } from '../../backend/tables'
import type { CartLine } from './tables'

// What keeps a line from being ordered, in the cart and at the checkout alike.

/** What the buyer reads about a merchant who doesn't trade; nothing about one who does. */
export function closureOf({
  merchant_name,
  merchant_state,
}: Cells<'merchant_name' | 'merchant_state'>): string | undefined {
  if (merchant_state === '正常') return undefined
  return `抱歉，您勾选的商家[${textOf(merchant_name)}]已经${textOf(merchant_state)}`
}

export const isShort = ({ supply_number, number }: CartLine) => Number(supply_number) < Number(number)
