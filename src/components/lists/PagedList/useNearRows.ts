import { useIntersectionObserver, useRafFn } from '@vueuse/core'
import { computed, onMounted, type Ref, ref, shallowRef } from 'vue'
import { scrollerOf } from './scrollerOf'
import { ROWS_PER_BLOCK } from './useDrawnRows'

/** Rows further than this (px) from the screen are unmounted, because thousands of them fill a phone's memory. */
const FAR = 20_000
/** Rows closer than this (px) to the screen are mounted at once: the member has jumped there and is waiting for them. */
const CLOSE = 2000

/**
 * Returns the blocks of a section that are to be rendered. The measured heights (px) reserve the space of unmounted
 * rows, so that nothing moves when they return.
 */
export function useNearRows<Row>(section: Readonly<Ref<HTMLElement | null>>, blocks: () => Row[][]) {
  const scroller = shallowRef<HTMLElement | null>(null)
  onMounted(() => scroller.value = scrollerOf(section.value))

  const drawn = ref(Infinity)
  const height = ref(0)
  const blockHeights = shallowRef<number[]>([])
  let isFar = false
  const { pause, resume } = useRafFn(step, { immediate: false })

  /** Mounts one row or unmounts one block in each animation frame. */
  function step() {
    const count = blocks().flat().length
    if (!isFar) {
      if (++drawn.value >= count)
        finish()
      return
    }
    drawn.value = Math.max(0, Math.min(drawn.value, count) - ROWS_PER_BLOCK)
    if (!drawn.value)
      pause()
  }

  function finish() {
    pause()
    drawn.value = Infinity
  }

  function unmountRows(sectionHeight: number) {
    if (drawn.value === Infinity) {
      height.value = sectionHeight
      blockHeights.value = Array.from(section.value!.children, block => block.getBoundingClientRect().height)
    }
    resume()
  }

  useIntersectionObserver(section, (entries) => {
    const { boundingClientRect: place, rootBounds: range } = entries.at(-1)!
    // Hidden pages have no height.
    if (!range || !place.height)
      return
    // Only the vertical distance counts: a tab beside this one keeps its rows.
    const distance = Math.max(place.top - range.bottom, range.top - place.bottom) + FAR
    isFar = distance >= FAR
    if (isFar)
      unmountRows(place.height)
    else if (distance < CLOSE)
      finish()
    else if (drawn.value !== Infinity)
      resume()
  }, { root: scroller, rootMargin: `${FAR}px` })

  /** Complete blocks keep their identity. */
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
