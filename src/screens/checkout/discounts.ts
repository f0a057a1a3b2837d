import { fenOf } from '../../backend/money'
import { textOf } from '../../backend/records'
import type { Activity, Packet } from './tables'

// Red packets at the checkout. A choice is one of the buyer's packets, a merchant's gift, or `noDiscount`.

const blank = { condition_flag: '', coupon_serial_no: '' }

export const noDiscount = {
  ...blank,
  activit_name: '不使用优惠',
  preferential_type: '不使用',
  coupon_code: '',
  activit_code: '',
  face_value: '',
  coupon_name: '',
}

/** An activity in which the merchant gives a red packet with the order. */
export const isGift = ({ present_flag }: Activity) => ['0', '1', '2'].includes(textOf(present_flag))

export function giftOf({ face_value, coupon_code, activit_code, description }: Activity): Packet {
  const names = { activit_name: `${textOf(face_value)}元红包`, coupon_name: description }
  return { ...blank, ...names, preferential_type: '满赠', coupon_code, activit_code, face_value }
}

/** Returns whether the total before the discount reaches the packet's minimum. The end of its range is ignored. */
export const isReached = (total: number, { use_option_start }: Packet) =>
  fenOf(total) >= fenOf(use_option_start)

/** A merchant's packets without a range are not offered. */
export function offeredAt(total: number, packets: Packet[]): Packet[] {
  return packets.filter(
    (packet) => packet.use_option_start && packet.use_option_end && isReached(total, packet),
  )
}

/** Returns the buyer's choice while the total is high enough for it, otherwise the default. */
export const choiceAt = (total: number, picked?: Packet, byDefault?: Packet): Packet | undefined =>
  picked && isReached(total, picked) ? picked : byDefault

export function defaultChoice([packet]: Packet[], [gift]: Activity[]): Packet | undefined {
  return packet ?? (gift && giftOf(gift))
}

/** Returns the discount that an order stores, and that is subtracted from a merchant's total. */
export function getDiscount(choice?: Packet): unknown {
  return ['满减', '满用'].includes(textOf(choice?.preferential_type)) ? choice!.face_value : 0
}

/** Returns the discount that is subtracted from the amount to pay for the whole order. */
export function wholeOrderDeduction(choice?: Packet): unknown {
  const deducts = choice?.coupon_serial_no && !['不使用', '满赠'].includes(textOf(choice.preferential_type))
  return deducts ? choice.face_value : 0
}

export const bringsGrant = (choice: Packet) =>
  ['满赠', '优惠券', '赠用红包'].includes(textOf(choice.preferential_type))
