import type { CartDish, CartStall } from '../../campus/canteen/tables'

// The ticks of the cart: `pckState` on a stall, `ckState` on each of its lines.

const linesOf = (stall: CartStall) => stall.subCh ?? []

export function updateToParent(stall: CartStall, isTicked: boolean) {
  stall.pckState = isTicked
  for (const line of linesOf(stall)) line.ckState = isTicked
}

/** The stall follows only when all its lines agree, so it stays ticked when one of them is unticked. */
export function updateToChild(stall: CartStall, line: CartDish, isTicked: boolean) {
  line.ckState = isTicked
  if (linesOf(stall).every(({ ckState }) => !!ckState === isTicked)) stall.pckState = isTicked
}

/** "4,9,11", or the empty text. */
export function tickedIds(stalls: CartStall[]): string {
  return stalls
    .flatMap(linesOf)
    .filter(({ ckState }) => ckState)
    .map(({ id }) => id)
    .join(',')
}
