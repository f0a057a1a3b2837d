// Every component takes the attributes and events of an HTML element. Ionic's elements have native slots.
import type { HTMLAttributes } from 'vue'

// eslint-disable-next-line @typescript-eslint/no-explicit-any -- a component may have a `select` event of its own
type Listener = (...values: any[]) => void
/** Of any type, because a component may declare a prop such as `title` or `id` with a type of its own. */
type Attributes = {
  [Name in Exclude<keyof HTMLAttributes, 'onClick'>]?: Name extends `on${string}` ? Listener : unknown
}

declare module 'vue' {
  interface ComponentCustomProps extends Pick<HTMLAttributes, 'onClick'>, Attributes {
    slot?: string
  }
  interface HTMLAttributes {
    slot?: string
  }
  interface GlobalComponents {
    IonNav: new () => { $props: Record<string, unknown> }
  }
}
