import type { FunctionalComponent } from 'vue'

/**
 * An error boundary for a row in a `v-for`. Vue leaves out the whole component whose render throws; with this
 * around it, that is the one row and not its screen. `PagedRows` does the same by itself.
 */
const DrawnApart: FunctionalComponent = (_, { slots }) => slots.default?.()

export default DrawnApart
