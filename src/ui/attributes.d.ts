// Every component takes the attributes and events of an HTML element. Ionic's elements have native slots.
import type { HTMLAttributes as Attributes } from 'vue'

declare module 'vue' {
  interface ComponentCustomProps extends Attributes {
    slot?: string
  }
  interface HTMLAttributes {
    slot?: string
  }
  interface GlobalComponents {
    IonNav: new () => { $props: Record<string, unknown> }
  }
}
