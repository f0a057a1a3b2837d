import { costOf, fenOf, sumOf, twoDecimals } from '../../backend/money'
import type { Fact } from '../../backend/Fact'
import { textOf } from '../../backend/records'
import { choiceAt, defaultChoice, getDiscount, isGift, offeredAt, wholeOrderDeduction } from './discounts'
import type { Activity, CartLine, Packet } from './tables'
import type { CartGroup } from './requests'

// What a checkout costs. All of it follows from what is in it, so that no order of taps can make another price.

/** One merchant's part of a checkout. */
export interface Group extends CartGroup {
  subCh: CartLine[]
  remark: string
  activeList: Activity[]
  /** The buyer's packets for this merchant. */
  offers?: Fact<Packet[]>
  /** The discount that the buyer has picked himself. */
  picked?: Packet
}

export const groupOf = (row: CartGroup): Group => ({ ...row, activeList: [], subCh: [], remark: '' })

/** A cart line with the `modes` that its goods allow, and one of them as its `delivery_mode`. */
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

/** Pieces with the same pack charge share packs, and every pack that is begun is paid for. */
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

/** The server's amounts are for the quantities in the cart. For others they are worked out here. */
const isAsInCart = ({ subCh }: Group) =>
  subCh.every(({ number, inCart = number }) => Number(number) === Number(inCart))

/** The goods alone. */
export const goodsAmountOf = (group: Group): unknown =>
  isAsInCart(group) ? group.total_amount : goodsTotalOf(group.subCh)
export const packChargeOf = (group: Group): unknown =>
  isAsInCart(group) ? group.pack_charge : countPackCharge(group.subCh)

export const feeOf = ({ subCh, delivery_fee }: Group): unknown => (hasMode(subCh, '配送') ? delivery_fee : 0)
/** Nobody packs what is eaten on the spot. */
export const packsOf = (group: Group): unknown =>
  ['配送', '自取'].some((mode) => hasMode(group.subCh, mode)) ? packChargeOf(group) : 0

/** What a red packet's threshold is compared with. */
const beforeDeduction = (group: Group) => sumOf([goodsAmountOf(group), feeOf(group), packsOf(group)])

export const giftsOf = ({ activeList }: Group) => activeList.filter(isGift)
export const packetsFor = (group: Group) => offeredAt(beforeDeduction(group), group.offers?.value ?? [])

/** The merchant's discount that stands. There is no default before the buyer's packets are known. */
export function discountOf(group: Group): Packet | undefined {
  const byDefault = group.offers?.isKnown ? defaultChoice(packetsFor(group), giftsOf(group)) : undefined
  return choiceAt(beforeDeduction(group), group.picked, byDefault)
}

export const totalOf = (group: Group) => less(beforeDeduction(group), getDiscount(discountOf(group)))

/** The payable sum, the delivery fees, and the pack charges whether they are paid or not. */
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
