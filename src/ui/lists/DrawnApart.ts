import type { FunctionalComponent } from 'vue'

/**
 * An error boundary for a row in a `v-for`. If a component throws while it renders, Vue draws nothing of it. With this
 * wrapper, only the row is missing and not the whole screen. Rows of `PagedRows` need no wrapper.
 */
const DrawnApart: FunctionalComponent = (_, { slots }) => slots.default?.()

export default DrawnApart
