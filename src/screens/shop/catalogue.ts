import { eq, reading } from '../../backend/records'
import type { Value } from '../../backend/tables'

// Shared by the screens of the catalogue: the read of a merchant, and the pictures for missing photos and closed shops.

export const defaultImg = '/assets/img/goods.png'

export const merchantQuery = (merchant_code: unknown) =>
  reading('srv_rear_mall_merchant_info', [eq('merchant_code', merchant_code)])

/** The merchant's states in which nothing can be bought, each with the picture that says so. */
export const closedStamps = new Map<Value, string>([
  ['歇业', '/assets/lifehome/resttime.png'],
  ['打烊', '/assets/lifehome/closingtime.png'],
])
