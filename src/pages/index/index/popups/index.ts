import { type Component, defineAsyncComponent } from 'vue'

export interface HomePopup {
  /** ms after the conversations have become visible; staggered, so that popups don't appear all at once */
  delay: number
  /**
   * Receives `visit`, which increases each time the popup should check for news, and `shown`, which tells whether the
   * conversations are the current tab.
   */
  component: Component
  /** further props */
  props?: object
}

const EarningsPopup = defineAsyncComponent(() => import('./earnings/EarningsPopup.vue'))

/** Popups over the conversations. Their code is loaded when they are due. */
export const homePopups: HomePopup[] = [
  { delay: 400, component: defineAsyncComponent(() => import('./redpackets/RedpacketPendingPopup.vue')) },
  { delay: 1400, component: defineAsyncComponent(() => import('./luckyBag/LuckyBag.vue')) },
  { delay: 2400, component: EarningsPopup, props: { kind: 'commission' } },
  { delay: 3200, component: EarningsPopup, props: { kind: 'allowance' } },
  { delay: 4200, component: EarningsPopup, props: { kind: 'dividend' } },
]
