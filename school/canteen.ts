// Helpers that the canteen's dishes, carts and orders share.
import type { Row } from './query'
import type { School } from './school'

export const stallOf = (school: School, uid: unknown) =>
  school.store.rows('srv_rear_order_merchant_info').find((row) => row.uid === uid)

export const dishOf = (school: School, dish_no: unknown) =>
  school.store.rows('srv_rear_order_merchant_dishes').find((row) => row.dish_no === dish_no)

export const totalOf = (amounts: unknown[]) =>
  Math.round(amounts.reduce<number>((sum, amount) => sum + Number(amount ?? 0), 0) * 100) / 100

/** Groups the rows by the value of a column, in the order in which the values first appear. */
export const groupsOf = (rows: Row[], column: string): Row[][] =>
  [...new Set(rows.map((row) => row[column]))].map((value) => rows.filter((row) => row[column] === value))

/** Sums up one stall's cart lines. Dishes with the same packing charge share boxes. */
export function summaryOf(school: School, lines: Row[]): Row {
  const { merchant_no, create_user } = lines[0]!
  const times = (column: string) => (line: Row) => Number(line[column] ?? 0) * Number(line.dish_number)
  const total_amount = totalOf(lines.map(times('dish_price')))
  const packing_charge = totalOf(
    groupsOf(lines, 'packing_charge').map(
      (sharing) =>
        Number(sharing[0]!.packing_charge) * Math.ceil(totalOf(sharing.map(times('mixed_coefficient')))),
    ),
  )
  return {
    ...{ merchant_no, create_user, total_amount, packing_charge, delivery_fee: 0 },
    merchant_name: stallOf(school, merchant_no)?.merchant_name,
    total_pack_amount: totalOf([total_amount, packing_charge]),
    cart_id: lines.map(({ id }) => id).join(','),
  }
}
