import { shallowRef } from 'vue'
import { elementRect, type Rect } from './frame'

/** ms after a tap in which another one on the same spot is taken for a slip of the finger */
const SECOND_TAP_TIME = 1000

/** The spot that takes no taps at the moment. `UiHost.vue` covers it. */
export const shieldedSpot = shallowRef<Rect>()

let tapped: { button: Element, spot: Rect, at: number } | undefined
let timer: ReturnType<typeof setTimeout> | undefined

/** The button is measured now, since it may be gone or sliding away when its action has ended. */
export function rememberTap({ target }: Event): void {
  const button = target instanceof Element && target.closest('button, [role=button]')
  tapped = button ? { button, spot: elementRect(button), at: performance.now() } : undefined
}

/** If the member has just tapped a button that matches the selector, a second tap on its spot does nothing. */
export function ignoreSecondTap(selector: string): void {
  if (!tapped?.button.matches(selector))
    return
  const left = tapped.at + SECOND_TAP_TIME - performance.now()
  if (left <= 0)
    return
  shieldedSpot.value = tapped.spot
  clearTimeout(timer)
  timer = setTimeout(() => { shieldedSpot.value = undefined }, left)
}
