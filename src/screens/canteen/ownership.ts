import { textOf } from '../../backend/records'
import type { DeclaredScreen } from '../../runtime'

/** Returns the user number of the owner of the opened stall. Without a parameter, that is the user. */
export function stallOf({ navParams, ownRows }: DeclaredScreen): string | undefined {
  return navParams.get('uid') || ownRows.user.user_number
}

export function isOwner(ctrl: DeclaredScreen): boolean {
  const { user_number } = ctrl.ownRows.user
  return !!user_number && textOf(stallOf(ctrl)) === textOf(user_number)
}
