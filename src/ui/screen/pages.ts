// Registers screens by name: an area's `pages.ts` maps each name to its lazy imports.
import type { Component } from 'vue'
import type { Screen, ScreenClass } from './Screen'

/** How a screen's code is fetched when it is first opened. */
export interface Page {
  load(): Promise<{ screen: ScreenClass; view: Component }>
}

/** A screen that is ready to be drawn. */
export interface Opened {
  name: string
  screen: Screen
  view: Component
}

type Lazy<Module> = () => Promise<Module>
type View = Lazy<{ default: Component }>

/** Screens with a view of their own. Each module exports its screen under the screen's name. */
export function pages<Name extends string>(screens: {
  [Key in Name]: [screen: Lazy<{ [Export in NoInfer<Key>]: ScreenClass }>, view: View]
}): Record<string, Page> {
  const entries = Object.entries(screens) as [string, [Lazy<Record<string, ScreenClass>>, View]][]
  return Object.fromEntries(entries.map(([name, [screen, view]]) => [name, page(name, screen, view)]))
}

export function page(name: string, screen: Lazy<Record<string, ScreenClass>>, view: View): Page {
  return {
    async load() {
      const [screens, { default: drawing }] = await Promise.all([screen(), view()])
      return { screen: screens[name]!, view: drawing }
    },
  }
}
