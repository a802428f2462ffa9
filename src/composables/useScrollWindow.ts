import { type Ref, shallowRef, watch } from 'vue'
import { useDelay } from './useDelay'

/** px that are rendered beyond each edge of the screen, so that fast scrolling shows no gaps */
const OVERSCAN = 576
/** px by which the rendered part moves at once; few, so that no frame takes long */
const STEP = 60
/** px that are added at once after the first screen, until the full overscan is rendered */
const GROWTH = 240
/** ms between these additions, so that the first screen is shown first */
const GROWTH_DELAY = 100

type ElementRef = Readonly<Ref<HTMLElement | null>>

/**
 * The visible part of a long list (`inSight`) and the larger part to render (`drawn`), in px from the top of `box`,
 * which is as high as all rows.
 */
export function useScrollWindow(scroller: ElementRef, box: ElementRef) {
  const inSight = shallowRef({ from: 0, to: innerHeight })
  const drawn = shallowRef({ from: 0, to: innerHeight })

  const growing = useDelay(() => {
    const { from, to } = drawn.value
    const enough = inSight.value.to + 2 * OVERSCAN
    if (to >= enough)
      return
    drawn.value = { from, to: Math.min(enough, to + GROWTH) }
    growing.restart()
  }, GROWTH_DELAY)
  watch(box, element => element && growing.restart())

  /** px from the top of the box to the upper edge of the screen */
  function hidden() {
    return scroller.value && box.value
      ? scroller.value.getBoundingClientRect().top - box.value.getBoundingClientRect().top
      : 0
  }

  function scrolled() {
    const edge = hidden()
    const height = scroller.value?.clientHeight ?? 0
    inSight.value = { from: edge, to: edge + height }
    const top = Math.max(0, edge - OVERSCAN)
    const from = top - top % STEP
    const to = from + height + 2 * OVERSCAN + STEP
    if (from !== drawn.value.from || to !== drawn.value.to)
      drawn.value = { from, to }
  }

  function scrollTo(top: number, behavior: ScrollBehavior = 'smooth') {
    scroller.value?.scrollBy({ top: top - hidden(), behavior })
  }

  return { inSight, drawn, scrolled, scrollTo }
}
