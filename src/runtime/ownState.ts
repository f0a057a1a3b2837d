import { reactive, toRaw } from 'vue'
import type { DeclaredScreen } from './metadata'

/**
 * Creates state that belongs to one screen, for its declaration and its views:
 * `const terms = ownState(() => ({ areAccepted: false }))`, and then `terms(ctrl).areAccepted`.
 */
export function ownState<State extends object>(first: () => State): (ctrl: DeclaredScreen) => State {
  const states = new WeakMap<object, State>()
  return (ctrl) => {
    const screen = toRaw(ctrl)
    if (!states.has(screen)) states.set(screen, reactive(first()) as State)
    return states.get(screen)!
  }
}
