import { page, type Page } from '../ui/screen/pages'
import type { ScreenClass } from '../ui/screen/Screen'

/** Registers declared screens: the module with their declarations, and their names in it. */
export function generatedPages<Name extends string>(
  load: () => Promise<Record<Name, ScreenClass>>,
  names: readonly Name[],
): Record<string, Page> {
  return Object.fromEntries(
    names.map((name) => [name, page(name, load, () => import('./GeneratedScreen.vue'))]),
  )
}
