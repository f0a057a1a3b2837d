import { isSameText, textOf, type Row } from '../../backend/records'
import type { Grant } from './tables'

/** Returns the goods list where a red packet can be used. If its activity has several scopes, the last one decides. */
export function goodsListFor({
  activit_code,
  scopes = [],
}: Grant): { screen: string; params: Row } | undefined {
  const own = scopes.filter((scope) => isSameText(scope.activit_code, activit_code))
  const lastOf = (...ranges: string[]) =>
    own.findLast(({ range_of_activity }) => ranges.includes(textOf(range_of_activity)))
  const [deciding, whole] = [lastOf('全部商品', '部分商品'), lastOf('全部商品')]
  if (!deciding) return undefined
  const screen = deciding === whole ? 'goodsInfo' : 'goodsInfoNottopList'
  return { screen, params: { merchant_code: whole?.merchant_code } }
}
