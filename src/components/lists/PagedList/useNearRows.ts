import { useIntersectionObserver, useRafFn } from '@vueuse/core'
import { computed, onMounted, type Ref, ref, shallowRef } from 'vue'
import { scrollerOf } from './scrollerOf'
import { ROWS_IN_BLOCK } from './useDrawnRows'

/** px from the screen at which rows are given up: thousands of them fill a phone's memory. From there they return in time, one a frame. */
const FAR = 20_000
/** px within which somebody who has jumped there is already waiting for them */
const CLOSE = 2000

/** Of a section's blocks, those to draw. The heights, in px, hold the place of the others: nothing may move under a finger when they return. */
export function useNearRows<Row>(section: Readonly<Ref<HTMLElement | null>>, blocks: () => Row[][]) {
  const scroller = shallowRef<HTMLElement | null>(null)
  onMounted(() => scroller.value = scrollerOf(section.value))

  const drawn = ref(Infinity)
  const height = ref(0)
  const blockHeights = shallowRef<number[]>([])
  let isFar = false
  const { pause, resume } = useRafFn(step, { immediate: false })

  /** Also what is given up goes bit by bit. */
  function step() {
    const count = blocks().flat().length
    if (!isFar) {
      if (++drawn.value >= count)
        finish()
      return
    }
    drawn.value = Math.max(0, Math.min(drawn.value, count) - ROWS_IN_BLOCK)
    if (!drawn.value)
      pause()
  }

  function finish() {
    pause()
    drawn.value = Infinity
  }

  function giveUp(taken: number) {
    if (drawn.value === Infinity) {
      height.value = taken
      blockHeights.value = Array.from(section.value!.children, block => block.getBoundingClientRect().height)
    }
    resume()
  }

  useIntersectionObserver(section, (entries) => {
    const { boundingClientRect: place, rootBounds: range } = entries.at(-1)!
    // A page that is covered has no height.
    if (!range || !place.height)
      return
    // Only up and down: a tab beside this one keeps its rows.
    const distance = Math.max(place.top - range.bottom, range.top - place.bottom) + FAR
    isFar = distance >= FAR
    if (isFar)
      giveUp(place.height)
    else if (distance < CLOSE)
      finish()
    else if (drawn.value !== Infinity)
      resume()
  }, { root: scroller, rootMargin: `${FAR}px` })

  /** Whole blocks stay the same. */
  const near = computed(() => {
    let left = drawn.value
    return blocks().flatMap((rows) => {
      const part = left >= rows.length ? rows : rows.slice(0, left)
      left -= part.length
      return part.length ? [part] : []
    })
  })

  return { near, blockHeights, height: computed(() => drawn.value === Infinity ? undefined : `${height.value}px`) }
}
