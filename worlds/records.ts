// Records that people correct and delete, on whichever screen can do so.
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

/** One of the school's, and the phone of whose it is. */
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

/** The text to correct. What is missing comes first: without it nothing is stored. */
export const textOn = (screen: DeclaredScreen) =>
  screen.fields.find(
    (one) => isOpen(one) && /input|textarea/.test(one.info.editor) && (one.message || !one.info.inputType),
  )
