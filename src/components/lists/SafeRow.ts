import type { FunctionalComponent } from 'vue'

/**
 * A row as a component of its own. If it can't be drawn, because of what somebody has written, Vue then leaves out this
 * row alone, and otherwise the list around it.
 */
export const SafeRow: FunctionalComponent = (_, { slots }) => slots.default?.()[0]
