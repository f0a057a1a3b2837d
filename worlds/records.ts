// Finds every screen that can correct or delete a record, and a record to try it with.
import type { Row } from '../src/backend/records'
import type { DeclaredScreen, Definition } from '../src/runtime'
import { isOpen } from './filling'
import { screens, type Phone } from './Phone'
import type { World } from './World'

export const changes = [...screens].flatMap(([name, screen]) => {
  const { actionInfos = {} } = 'definition' in screen ? (screen.definition as Definition) : {}
  return Object.entries(actionInfos).flatMap(([button, { place, executor }]) => {
    const [kind] = /update|delete/i.exec(executor?.queryMethod ?? '') ?? []
    const isOfScreen = place === 'button' || place === 'header'
    return kind && isOfScreen
      ? [{ name, button, service: executor!.service, isDeletion: kind === 'Delete' }]
      : []
  })
})

/** Returns a record of this service, and its owner's phone. */
export function recordOf(world: World, service: string): { sample: Row; phone: Phone } {
  const ownerOf = ({ create_user, merchant_no, merchant_uid, uid }: Row) => {
    const names = [create_user, merchant_no, merchant_uid, uid].filter(Boolean)
    return world
      .rows('userService')
      .find((user) => names.includes(user.user_number) || names.includes(user.uid))
  }
  const sample = world.rows(service).findLast(ownerOf) ?? world.row(service, {})
  return { sample, phone: world.phone(ownerOf(sample)?.user_number ?? 'T1002') }
}

/**
 * Returns the first text field that can be edited. A number or phone field counts only if it is invalid, because the
 * form can't be saved before it is corrected.
 */
export const textOn = (screen: DeclaredScreen) =>
  screen.fields.find(
    (one) => isOpen(one) && /input|textarea/.test(one.info.editor) && (one.message || !one.info.inputType),
  )
