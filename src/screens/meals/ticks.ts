import type { Row } from '../../backend/records'

// The ticks of the cart: `pckState` on a stall, `ckState` on each of its lines.

const linesOf = (stall: Row): Row[] => stall.subCh ?? []

export function updateToParent(stall: Row, isTicked: boolean) {
  stall.pckState = isTicked
  for (const line of linesOf(stall)) line.ckState = isTicked
}

/** The stall follows only when all its lines agree, so it stays ticked when one of them is unticked. */
export function updateToChild(stall: Row, line: Row, isTicked: boolean) {
  line.ckState = isTicked
  if (linesOf(stall).every(({ ckState }) => !!ckState === isTicked)) stall.pckState = isTicked
}

/** "4,9,11", or the empty text. */
export function tickedIds(stalls: Row[]): string {
  return stalls
    .flatMap(linesOf)
    .filter(({ ckState }) => ckState)
    .map(({ id }) => id)
    .join(',')
}
