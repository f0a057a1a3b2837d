import { costOf, fenOf, sumOf, twoDecimals } from '../../backend/money'
import type { Fact } from '../../backend/Fact'
import { textOf } from '../../backend/records'
import { choiceAt, defaultChoice, getDiscount, isGift, offeredAt, wholeOrderDeduction } from './discounts'
import type { Activity, CartLine, Packet } from './tables'
import type { CartGroup } from './requests'

// The prices of a checkout. They are always calculated from its current content, so the order of taps doesn't matter.

/** One merchant's part of a checkout. */
export interface Group extends CartGroup {
  subCh: CartLine[]
  remark: string
  activeList: Activity[]
  /** The buyer's red packets for this merchant. */
  offers?: Fact<Packet[]>
  /** The discount that the buyer has chosen in place of the default one. */
  picked?: Packet
}

export const groupOf = (row: CartGroup): Group => ({ ...row, activeList: [], subCh: [], remark: '' })

/** Returns a cart line with the `modes` that its goods allow, and one of them as its `delivery_mode`. */
export function lineOf(row: CartLine): CartLine {
  const allowed = textOf(row.delivery_mode) || (row.goods_type === '餐饮' ? '配送,自取,堂食' : '配送,自取')
  const modes = ['配送', '自取', '堂食'].filter((mode) => allowed.includes(mode))
  return {
    ...row,
    modes,
    inCart: row.number,
    delivery_mode: ['配送', '堂食', '自取'].find((mode) => modes.includes(mode)) ?? allowed,
  }
}

export const hasMode = (lines: CartLine[], mode: string) =>
  lines.some(({ delivery_mode }) => delivery_mode === mode)

/** Goods with the same pack charge share packs. A partly filled pack costs as much as a full one. */
export function countPackCharge(lines: CartLine[]): number {
  const charges = [...new Set(lines.map(({ pack_charge }) => fenOf(pack_charge)))].map((fen) => {
    const packed = lines.filter(({ pack_charge }) => fenOf(pack_charge) === fen)
    // toPrecision removes the floating-point error: 0.28 × 25 is 7.000000000000001, which would be 8 packs.
    return costOf(fen / 100, Math.ceil(Number(summed(packed, 'mixed_coefficient').toPrecision(12))))
  })
  return sumOf(charges)
}

export function deliveryWeightOf(lines: CartLine[]): string | 0 {
  const weight = summed(
    lines.filter(({ delivery_mode }) => delivery_mode === '配送'),
    'weight',
  )
  return weight ? twoDecimals(weight) : 0
}

function summed(lines: CartLine[], column: 'mixed_coefficient' | 'weight'): number {
  return lines.reduce((sum, line) => sum + (Number(line[column]) * Number(line.number) || 0), 0)
}

export const goodsTotalOf = (lines: CartLine[]) =>
  sumOf(lines.map(({ price, number }) => costOf(price, number)))

/** The server's amounts apply to the quantities in the cart. After a change, the app calculates the amounts itself. */
const isAsInCart = ({ subCh }: Group) =>
  subCh.every(({ number, inCart = number }) => Number(number) === Number(inCart))

/** Returns the price of the goods, without fees. */
export const goodsAmountOf = (group: Group): unknown =>
  isAsInCart(group) ? group.total_amount : goodsTotalOf(group.subCh)
export const packChargeOf = (group: Group): unknown =>
  isAsInCart(group) ? group.pack_charge : countPackCharge(group.subCh)

export const feeOf = ({ subCh, delivery_fee }: Group): unknown => (hasMode(subCh, '配送') ? delivery_fee : 0)
/** Returns the pack charge, which is 0 if everything is eaten on the spot. */
export const packsOf = (group: Group): unknown =>
  ['配送', '自取'].some((mode) => hasMode(group.subCh, mode)) ? packChargeOf(group) : 0

/** Returns the total before discounts. A red packet's minimum is compared with it. */
const beforeDeduction = (group: Group) => sumOf([goodsAmountOf(group), feeOf(group), packsOf(group)])

export const giftsOf = ({ activeList }: Group) => activeList.filter(isGift)
export const packetsFor = (group: Group) => offeredAt(beforeDeduction(group), group.offers?.value ?? [])

/** Returns the discount that applies at a merchant. There is no default until the buyer's packets have been read. */
export function discountOf(group: Group): Packet | undefined {
  const byDefault = group.offers?.isKnown ? defaultChoice(packetsFor(group), giftsOf(group)) : undefined
  return choiceAt(beforeDeduction(group), group.picked, byDefault)
}

export const totalOf = (group: Group) => less(beforeDeduction(group), getDiscount(discountOf(group)))

/** Returns the amount to pay, the delivery fees and all pack charges, also those that the buyer doesn't pay. */
export function getSumMoney(groups: Group[], AllDiscountOne?: Packet) {
  return {
    sumModel: less(sumOf(groups.map(totalOf)), wholeOrderDeduction(AllDiscountOne)),
    sumModela: twoDecimals(sumOf(groups.map(feeOf))),
    sumModelb: twoDecimals(sumOf(groups.map(packChargeOf))),
  }
}

function less(amount: number, deduction: unknown): string {
  return twoDecimals(Math.max(fenOf(amount) - fenOf(deduction), 0) / 100)
}
