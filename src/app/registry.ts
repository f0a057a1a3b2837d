import type { Page } from '../ui/screen/pages'

// Every area lists its screens in a `pages.ts`; the glob picks up new areas.
const areas = import.meta.glob<{ default: Record<string, Page> }>('../screens/*/pages.ts', { eager: true })

export const registry = new Map(Object.values(areas).flatMap((area) => Object.entries(area.default)))

/** Loads the runtime and its view. It is in this module to keep the list of its chunks out of the start bundle. */
export const loadGeneratedView = () =>
  Promise.all([import('../runtime'), import('../runtime/GeneratedScreen.vue')])
