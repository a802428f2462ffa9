import type { Component } from 'vue'

export interface HomePopup {
  /** ms after the conversations have come into view: one after the other, not all at once */
  delay: number
  /** Gets the prop `visit`, which counts how often that has happened, and looks for news each time. */
  component: Component
}

/**
 * What may come up over the conversations, each with its code loaded when it is due:
 * `{ delay: 1400, component: defineAsyncComponent(() => import('…')) },`
 */
export const homePopups: HomePopup[] = []
