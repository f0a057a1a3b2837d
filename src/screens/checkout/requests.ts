import type { Fact } from '../../backend/Fact'
import { eq, isAnswered, oneOf, reading } from '../../backend/records'
import type { RowOf, Value } from '../../backend/tables'
import type { Services } from '../../backend/services'
import { thumbnailOf } from '../../backend/images'
import type { Activity, Address, CartLine, Depot } from './tables'

// The requests that the cart, the checkout and the address screens share, and the events between them.

declare module '../../backend/events' {
  interface Events {
    to_mall_cartInfolist_refresh: void
    to_cartPayadd_sel_address: Address
    to_cartPayadd_sel_depotaddress: Depot
    /** This event and the next one carry the id of the address. */
    to_cartPayadd_add_address: string | number
    to_cartPayadd_delete_address: Value
  }
}

/** A merchant's part of the cart, with its lines. */
export interface CartGroup extends RowOf<'srv_rear_mall_cart_info_list'> {
  subCh?: CartLine[]
  /** The request that reads `subCh`. */
  reading?: Fact<CartLine[]>
  pckState?: boolean
  /** The merchant's red-packet activities for the ticked lines. */
  activities?: Fact<Activity[]>
}

export const cart = 'srv_rear_mall_cart_info'
export const addresses = 'srv_rear_mall_delivery_address'

/** The placeholder for a missing picture. */
export const defaultImg = '/assets/img/default_maj.png'

/** Reads one merchant's lines, with thumbnails. Returns undefined if they can't be read. */
export async function readLines({ api }: Services, { cart_id }: CartGroup): Promise<CartLine[] | undefined> {
  const answer = await api.select(reading(cart, [oneOf('id', cart_id)]))
  if (!isAnswered(answer)) return undefined
  return (answer.data ?? []).map((line) => ({ ...line, main_pictures: thumbnailOf(line.main_pictures) }))
}

/** Returns a merchant's activities for these lines. The server takes a list of goods codes in an "eq". */
export async function readActivities(
  { api, stored }: Services,
  { merchant_code }: CartGroup,
  lines: CartLine[],
) {
  const user = await stored.get('login_name')
  const where = [
    eq('merchant_code', merchant_code),
    eq('goods_code', goodsCodesOf(lines)),
    eq('create_user', user),
  ]
  return api.select(reading('srv_rear_mall_coupon_eshop', where))
}

export const goodsCodesOf = (lines: CartLine[]) => lines.map(({ goods_code }) => goods_code).join()
