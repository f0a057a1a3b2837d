import { costOf, fenOf, sumOf, yuanOf } from '../../backend/money'
import type { CartDish } from '../../campus/canteen/tables'

/**
 * Dishes with the same packing charge share their boxes. A partly filled box costs as much as a full one.
 * `mixed_coefficient` is the share of a box that one portion fills. If any line lacks a column, the result is 0.
 */
export function countPackCharge(lines: CartDish[]): number {
  const figures = lines.flatMap((line) => [line.packing_charge, line.mixed_coefficient, line.dish_number])
  if (figures.some((figure) => Number.isNaN(yuanOf(figure) ?? Number(figure)))) return 0

  const hundredths = new Map<number, number>()
  for (const { packing_charge, mixed_coefficient, dish_number } of lines) {
    const charge = fenOf(packing_charge)
    hundredths.set(charge, (hundredths.get(charge) ?? 0) + fenOf(mixed_coefficient) * Number(dish_number))
  }
  return sumOf([...hundredths].map(([charge, filled]) => costOf(charge / 100, Math.ceil(filled / 100))))
}
