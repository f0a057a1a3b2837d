import type { Api } from '../../backend/api'
import { eq, reading, type Query, type Row } from '../../backend/records'
import type { Merchant } from '../../campus/goods/tables'

// What the catalogue's screens share: their reads, and what a closed merchant looks like.

export const defaultImg = '/assets/img/goods.png'

/** An answer without `data` is a refusal, whose message the user reads. A missing answer passes in silence. */
export async function readTelling<Found extends Row>(api: Api, query: Query<Found>) {
  const answer = await api.post(query)
  if (answer && !answer.data) api.mention(answer.resultMessage)
  return answer
}

export async function readMerchants(api: Api, merchant_code: unknown): Promise<Merchant[]> {
  if (!merchant_code) return []
  const query = reading('srv_rear_mall_merchant_info', [eq('merchant_code', merchant_code)])
  return (await readTelling(api, query))?.data ?? []
}

/** The states in which nothing can be bought, each with the stamp that says so. */
export const closedStamps = new Map([
  ['歇业', '/assets/lifehome/resttime.png'],
  ['打烊', '/assets/lifehome/closingtime.png'],
])
