import type { Page } from '../ui/pages'

// Every area names its screens in a `pages.ts`. A new area is found by itself.
const areas = import.meta.glob<{ default: Record<string, Page> }>('../screens/*/pages.ts', { eager: true })

export const registry = new Map(Object.values(areas).flatMap((area) => Object.entries(area.default)))
