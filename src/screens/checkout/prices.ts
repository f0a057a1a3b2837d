import { costOf, fenOf, sumOf, twoDecimals } from '../../backend/money'
import type { Fact } from '../../backend/Fact'
import { textOf } from '../../backend/records'
import { getDiscount, wholeOrderDeduction } from './discounts'
import type { Activity, CartLine, Packet } from './tables'
import type { CartGroup } from './requests'

// What a checkout costs. At load a merchant's fees are the server's; after any change they are worked out here.

/** One merchant's part of a checkout. */
export interface Group extends CartGroup {
  subCh: CartLine[]
  /** The goods alone. */
  old_total_amount: unknown
  /** Decides which fees count. */
  delivery_mode: '配送' | '自取' | ''
  remark: string
  activeList: Activity[]
  /** The buyer's packets for this merchant. */
  offers?: Fact<Packet[]>
  discountOne?: Packet
}

export function groupOf(row: CartGroup): Group {
  const { total_amount: old_total_amount } = row
  return { ...row, activeList: [], subCh: [], old_total_amount, delivery_mode: '', remark: '' }
}

/** A cart line with the `modes` that its goods allow, and one of them as its `delivery_mode`. */
export function lineOf(row: CartLine): CartLine {
  const allowed = textOf(row.delivery_mode) || (row.goods_type === '餐饮' ? '配送,自取,堂食' : '配送,自取')
  const modes = ['配送', '自取', '堂食'].filter((mode) => allowed.includes(mode))
  return {
    ...row,
    modes,
    delivery_mode: ['配送', '堂食', '自取'].find((mode) => modes.includes(mode)) ?? allowed,
  }
}

export const hasMode = (lines: CartLine[], mode: string) =>
  lines.some(({ delivery_mode }) => delivery_mode === mode)

/** Until its first change, a group that is only picked up has no mode, and pays no packs. */
export function pricedAtLoad(subCh: CartLine[]): Pick<Group, 'subCh' | 'delivery_mode'> {
  return { subCh, delivery_mode: hasMode(subCh, '配送') ? '配送' : '' }
}

export function repriced(lines: CartLine[]) {
  const delivery_mode: Group['delivery_mode'] = hasMode(lines, '配送')
    ? '配送'
    : hasMode(lines, '自取')
      ? '自取'
      : ''
  return { delivery_mode, delivery_fee: '1.0', pack_charge: countPackCharge(lines) }
}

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
export const feeOf = (group: Group): unknown => (group.delivery_mode === '配送' ? group.delivery_fee : 0)
export const packsOf = (group: Group): unknown => (group.delivery_mode ? group.pack_charge : 0)

/** What a red packet's threshold is compared with. */
export const beforeDeduction = (group: Group) => sumOf([group.old_total_amount, feeOf(group), packsOf(group)])

export const totalOf = (group: Group) => less(beforeDeduction(group), getDiscount(group.discountOne))

/** The payable sum, the delivery fees, and the pack charges whether they are paid or not. */
export function getSumMoney(groups: Group[], AllDiscountOne?: Packet) {
  return {
    sumModel: less(sumOf(groups.map(totalOf)), wholeOrderDeduction(AllDiscountOne)),
    sumModela: twoDecimals(sumOf(groups.map(feeOf))),
    sumModelb: twoDecimals(sumOf(groups.map(({ pack_charge }) => pack_charge))),
  }
}

function less(amount: number, deduction: unknown): string {
  return twoDecimals(Math.max(fenOf(amount) - fenOf(deduction), 0) / 100)
}
