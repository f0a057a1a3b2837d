import type { CartDish, CartStall } from '../../campus/canteen/tables'

// The ticks of the cart: `pckState` on a stall, `ckState` on each of its lines.

const linesOf = (stall: CartStall) => stall.subCh ?? []

export function updateToParent(stall: CartStall, isTicked: boolean) {
  stall.pckState = isTicked
  for (const line of linesOf(stall)) line.ckState = isTicked
}

/** Ticks or unticks a line. The stall's own tick changes only when all its lines have the same tick. */
export function updateToChild(stall: CartStall, line: CartDish, isTicked: boolean) {
  line.ckState = isTicked
  if (linesOf(stall).every(({ ckState }) => !!ckState === isTicked)) stall.pckState = isTicked
}

/** Returns the ids of the ticked lines, such as "4,9,11", or the empty text. */
export function tickedIds(stalls: CartStall[]): string {
  return stalls
    .flatMap(linesOf)
    .filter(({ ckState }) => ckState)
    .map(({ id }) => id)
    .join(',')
}
