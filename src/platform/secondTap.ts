import { shallowRef } from 'vue'
import { elementRect, type Rect } from './frame'

/** ms after a tap in which another one on the same spot is taken for a slip of the finger */
const SECOND_TAP_TIME = 500

/** The spot that takes no taps at the moment. `UiHost.vue` covers it. */
export const shieldedSpot = shallowRef<Rect>()

let tapped: { button: Element, spot: Rect, at: number } | undefined
let timer: ReturnType<typeof setTimeout> | undefined

/** The button is measured now, since it may be gone or sliding away when its action has ended. */
export function rememberTap({ target }: Pick<Event, 'target'>): void {
  const button = target instanceof Element && target.closest('button, [role=button]')
  tapped = button ? { button, spot: elementRect(button), at: performance.now() } : undefined
}

/** If the member has just tapped a button that matches the selector, a second tap on its spot does nothing for `time` ms. */
export function ignoreSecondTap(selector: string, time = SECOND_TAP_TIME): void {
  if (!tapped?.button.matches(selector))
    return
  const left = tapped.at + time - performance.now()
  if (left <= 0)
    return
  shieldedSpot.value = tapped.spot
  clearTimeout(timer)
  timer = setTimeout(() => { shieldedSpot.value = undefined }, left)
}
