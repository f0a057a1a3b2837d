import type { DeclaredScreen } from '../../runtime'

/** The owner's number of the stall whose dishes a list shows. Without a parameter it is the user's own stall. */
export function stallOf({ navParams, ownRows }: DeclaredScreen): string | undefined {
  return navParams.get('uid') || ownRows.user.user_number
}

export function isOwner(ctrl: DeclaredScreen): boolean {
  const { user_number } = ctrl.ownRows.user
  return !!user_number && String(stallOf(ctrl)) === user_number
}
