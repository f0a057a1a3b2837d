import type { ActionInfo, Expression } from '../../runtime'

/** Puts actions on the cards of orders or order lines. Each card shows only those that `buttonsOf` returns for it. */
export function rowButtons<Name extends string = never>(
  buttonsOf: Expression<string[]>,
  actions: Record<string, ActionInfo<NoInfer<Name>>>,
): Record<string, ActionInfo<NoInfer<Name>>> {
  const placed = Object.entries(actions).map(([name, action]): [string, ActionInfo<Name>] => [
    name,
    { ...action, place: 'row', hidden: (scope) => !buttonsOf(scope).includes(name) },
  ])
  return Object.fromEntries(placed)
}
