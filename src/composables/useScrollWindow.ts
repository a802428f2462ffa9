import { type Ref, shallowRef, watch } from 'vue'
import { useDelay } from './useDelay'

/** px that are drawn beyond either edge of the screen, so that a quick finger doesn't outrun the rows */
const spare = 576
/** px by which the drawn part moves on at once: little, so that no frame has much to do */
const step = 60
/** px that follow the first screen at once, until there are enough to spare */
const growth = 240
/** ms between them, so that the screen itself is there first */
const growthPause = 100

type ElementRef = Readonly<Ref<HTMLElement | null>>

/**
 * The part of a long list that the scroller shows, and a little more that is drawn, in px from the top of `box`. The
 * box is as high as all rows.
 */
export function useScrollWindow(scroller: ElementRef, box: ElementRef) {
  const inSight = shallowRef({ from: 0, to: innerHeight })
  const drawn = shallowRef({ from: 0, to: innerHeight })

  const growing = useDelay(() => {
    const { from, to } = drawn.value
    const enough = inSight.value.to + 2 * spare
    if (to >= enough)
      return
    drawn.value = { from, to: Math.min(enough, to + growth) }
    growing.restart()
  }, growthPause)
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
    const top = Math.max(0, edge - spare)
    const from = top - top % step
    const to = from + height + 2 * spare + step
    if (from !== drawn.value.from || to !== drawn.value.to)
      drawn.value = { from, to }
  }

  function scrollTo(top: number, behavior: ScrollBehavior = 'smooth') {
    scroller.value?.scrollBy({ top: top - hidden(), behavior })
  }

  return { inSight, drawn, scrolled, scrollTo }
}
