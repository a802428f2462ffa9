import { type Component, defineAsyncComponent } from 'vue'

export interface HomePopup {
  /** ms after the conversations have come into view: one after the other, not all at once */
  delay: number
  /**
   * Gets the prop `visit`, which counts how often that has happened, and looks for news each time; and `shown`, whether
   * the conversations are the current tab.
   */
  component: Component
  /** what else it is told */
  props?: object
}

const EarningsPopup = defineAsyncComponent(() => import('./earnings/EarningsPopup.vue'))

/** What may come up over the conversations, each with its code loaded when it is due. */
export const homePopups: HomePopup[] = [
  { delay: 400, component: defineAsyncComponent(() => import('./redpackets/RedpacketPendingPopup.vue')) },
  { delay: 1400, component: defineAsyncComponent(() => import('./luckyBag/LuckyBag.vue')) },
  { delay: 2400, component: EarningsPopup, props: { kind: 'commission' } },
  { delay: 3200, component: EarningsPopup, props: { kind: 'allowance' } },
  { delay: 4200, component: EarningsPopup, props: { kind: 'dividend' } },
]
