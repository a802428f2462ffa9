import { nextTick, type Ref, watch } from 'vue'
import { useDelay } from '@/composables/useDelay'
import type { Scroller, VirtualListProps } from './types'
import type { DisplayRows } from './useDisplayRows'
import type { ListMetrics } from './useListMetrics'

export type LetterResetFailure =
  /** The list isn't rendered yet or doesn't contain the letter. */
  | 'native-scroll-unavailable'
  /** The list didn't scroll to the letter in time. */
  | 'native-scroll-timeout'
  /** The friends of the letter didn't load in time. */
  | 'target-timeout'
  /** The host loaded another letter or another revision instead. */
  | 'target-invalidated'
  /** The friends of the letter exceed the limits of the list. */
  | 'target-patch-rejected'

interface Dependencies {
  scroller: Readonly<Ref<Scroller | null>>
  display: Pick<DisplayRows, 'prepareLetter' | 'renderError'>
  metrics: Pick<ListMetrics, 'count' | 'update'>
  /** Requests the friends of the letter from the host. */
  requestLetter: (letter: string) => void
  onFailure: (failure: { letter: string, reason: LetterResetFailure }) => void
}

/** ms between two attempts to scroll to a letter */
const SCROLL_RETRY_INTERVAL = 64
/** ms after which scrolling to a letter has failed */
const SCROLL_TIMEOUT = 3000
/** ms after which loading the friends of the letter has failed */
const TARGET_TIMEOUT = 30_000

interface Jump {
  letter: string
  startedAt: number
  /** the host's generation when the letter was selected */
  generation: number
  /** The friends of the letter have been requested. */
  isRequested: boolean
}

/** Scrolls to a letter and then loads its friends. A new jump replaces the previous one without reporting a failure. */
export function useLetterJump(props: VirtualListProps, { scroller, display, metrics, requestLetter, onFailure }: Dependencies) {
  let jump: Jump | undefined
  const retry = useDelay(scroll, SCROLL_RETRY_INTERVAL)
  const targetTimeout = useDelay(() => fail('target-timeout'), TARGET_TIMEOUT)

  function end() {
    jump = undefined
    retry.cancel()
    targetTimeout.cancel()
    metrics.update({ letterResetting: false })
  }

  function fail(reason: LetterResetFailure) {
    const { letter } = jump!
    end()
    metrics.update({ lastLetterResetFailure: reason })
    metrics.count('letterResetFailureCount')
    onFailure({ letter, reason })
  }

  function selectLetter(chosen: string): boolean {
    if (!props.active)
      return false
    retry.cancel()
    targetTimeout.cancel()
    const letter = chosen.toUpperCase()
    const started = jump = { letter, startedAt: Date.now(), generation: props.generation, isRequested: false }
    metrics.update({ letterResetting: true, lastLetterResetFailure: '' })
    if (!scroller.value || !display.prepareLetter(letter))
      fail('native-scroll-unavailable')
    else
      // `prepareLetter` may have displayed new rows, which are rendered in the next tick.
      void nextTick(() => jump === started && scroll())
    return true
  }

  function scroll() {
    const { letter, startedAt } = jump!
    if (scroller.value?.show(letter)) {
      jump!.isRequested = true
      targetTimeout.restart()
      requestLetter(letter)
    }
    else if (Date.now() - startedAt < SCROLL_TIMEOUT) {
      metrics.count('letterResetRetryCount')
      retry.restart()
    }
    else {
      fail('native-scroll-timeout')
    }
  }

  watch(() => [props.pendingLetter, props.generation] as const, ([pending, generation], [before]) => {
    if (!jump?.isRequested || pending === jump.letter)
      return
    const { letter, startedAt } = jump
    const isLoaded = generation > jump.generation && props.activeLetter === letter
    if (!isLoaded && before === letter)
      return fail('target-invalidated')
    if (!isLoaded)
      return
    if (display.renderError.value)
      return fail('target-patch-rejected')
    end()
    metrics.update({ letterDurationMs: Date.now() - startedAt, lastMeasuredLetter: letter })
    metrics.count('letterResetCount')
  }, { flush: 'post' })
  watch(() => props.active, () => jump && end())

  return { selectLetter }
}
