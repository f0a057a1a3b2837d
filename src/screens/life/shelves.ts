import { isSameText } from '../../backend/records'
import type { Goods, GoodsType } from '../../campus/goods/tables'

export type Shelf = GoodsType & { goodsdata: Goods[] }

export const emptyShelves = (types: GoodsType[]): Shelf[] => types.map((type) => ({ ...type, goodsdata: [] }))

/** Places goods under their types, and leaves out the types that get none. */
export function setGoodsInfoList(types: GoodsType[], goods: Goods[]): Shelf[] {
  const shelves = emptyShelves(types)
  for (const row of goods)
    shelves.find(({ type_code }) => isSameText(type_code, row.type_code))?.goodsdata.push(row)
  // The cards are shown in two columns, so the last of an odd number is dropped to avoid a gap. A single card stays.
  for (const { goodsdata } of shelves) if (goodsdata.length > 1 && goodsdata.length % 2) goodsdata.pop()
  return shelves.filter(({ goodsdata }) => goodsdata.length)
}
