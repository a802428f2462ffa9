/** ms after a tap in which a request counts as its consequence; some actions load their code first */
const REACTION_TIME = 100
/** ms after which the member wonders whether the tap was noticed */
const PATIENCE = 500
/** ms */
const PULSE_TIME = 600
/** More than any request takes. Endless animations are those of the app's own loading signs. */
const PULSES = 2000

const BUTTON = 'button, a, [role=button]'

/** What was touched last on a page. Each element may have opened the next one, such as a menu. */
let touched: Element[] = []
let page: Element | null
let tappedAt = -Infinity
/** What moved already then. Start times can't tell, as the frame that draws the answer may begin before the tap. */
let movingThen: Animation[] = []

/** For clicks, long presses, and the end of every touch. */
export function noteTap({ target, type }: Pick<Event, 'target' | 'type'>): void {
  if (!(target instanceof Element))
    return
  const button = target.closest(BUTTON) ?? target
  const touchedPage = target.closest('.page') ?? page
  touched = [...touchedPage === page ? touched.filter(other => other !== button).slice(-3) : [], button]
  page = touchedPage
  // A swipe ends without a click. What a tab shows has its own loading signs, unless it is only brought up to date.
  if (type !== 'pointerup') {
    tappedAt = target.closest('nav, [role=tab]') ? -Infinity : performance.now()
    movingThen = document.getAnimations()
  }
}

const isShown = (element: Element) => !element.closest('.page:not(.page-top)') && element.getClientRects().length > 0

/** The whole card if only a part of it was hit. */
function tappable(element: Element): Element {
  const parent = element.parentElement
  return !element.matches(BUTTON) && parent && getComputedStyle(parent).cursor === 'pointer' ? tappable(parent) : element
}

/** Whether something has begun to turn or shimmer since then, or the page was still waiting for its content. */
const hasLoadingSign = (known: Animation[]) => document.getAnimations().some(animation =>
  animation.effect?.getTiming().iterations === Infinity
  && (!known.includes(animation) || (animation.effect as KeyframeEffect).target?.matches('.page-top [role=status] .shimmer')))

/**
 * To be called when a request starts; the returned function when it has ended. If a tap has caused it and the answer is
 * slow, the tapped element pulses, or what is left of the way to it, unless the app shows by itself that it is waiting.
 */
export function pulseIfSlow(): () => void {
  const waited = performance.now() - tappedAt
  if (waited > REACTION_TIME)
    return () => {}
  const path = touched
  const known = movingThen
  let pulse: Animation | undefined
  const timer = setTimeout(() => {
    const element = hasLoadingSign(known) ? undefined : path.findLast(isShown)
    // With less motion it only fades once.
    const easing = matchMedia('(prefers-reduced-motion: reduce)').matches ? 'step-start' : 'ease-in-out'
    pulse = element && tappable(element).animate({ opacity: 0.3 }, { duration: PULSE_TIME, direction: 'alternate', iterations: PULSES, easing })
  }, PATIENCE - waited)
  return () => {
    clearTimeout(timer)
    pulse?.cancel()
  }
}
