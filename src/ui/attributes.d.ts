// Every component takes the attributes and events of an HTML element. Ionic's elements have native slots.
import type { HTMLAttributes } from 'vue'

type Listeners = Pick<HTMLAttributes, Extract<keyof HTMLAttributes, `on${string}`>>
/** Of any type, because a component may declare a prop such as `title` or `id` with a type of its own. */
type Attributes = { [Name in Exclude<keyof HTMLAttributes, keyof Listeners>]?: unknown }

declare module 'vue' {
  interface ComponentCustomProps extends Listeners, Attributes {
    slot?: string
  }
  interface HTMLAttributes {
    slot?: string
  }
  interface GlobalComponents {
    IonNav: new () => { $props: Record<string, unknown> }
  }
}
