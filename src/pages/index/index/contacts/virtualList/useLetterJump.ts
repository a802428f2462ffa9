import { nextTick, type Ref, watch } from 'vue'
import { useDelay } from '@/composables/useDelay'
import type { Scroller, VirtualListProps } from './types'
import type { DisplayRows } from './useDisplayRows'
import type { ListMetrics } from './useListMetrics'

export type LetterResetFailure =
  /** There is nothing yet that could be scrolled to the letter. */
  | 'native-scroll-unavailable'
  /** The list was sent there and didn't go. */
  | 'native-scroll-timeout'
  /** The letter's friends didn't come. */
  | 'target-timeout'
  /** The host has gone elsewhere, or has another version of its list. */
  | 'target-invalidated'
  /** They are too much for the list. */
  | 'target-patch-rejected'

interface Surroundings {
  scroller: Readonly<Ref<Scroller | null>>
  display: Pick<DisplayRows, 'reaches' | 'renderError'>
  metrics: Pick<ListMetrics, 'count' | 'note'>
  /** Asks the host for the letter's friends. */
  goTo: (letter: string) => void
  failed: (failure: { letter: string, reason: LetterResetFailure }) => void
}

/** milliseconds between two tries to scroll to a letter, and until it must be there */
const retryPause = 64
const scrollPatience = 3000
/** milliseconds that the letter's friends may take */
const targetPatience = 30_000

interface Jump {
  letter: string
  startedAt: number
  /** the host's rows at that time */
  generation: number
  /** The host knows of it. */
  isAsked: boolean
}

/** The list goes to a letter at once, and the friends follow. A jump that another one overtakes ends without a word. */
export function useLetterJump(props: VirtualListProps, { scroller, display, metrics, goTo, failed }: Surroundings) {
  let jump: Jump | undefined
  const retry = useDelay(scroll, retryPause)
  const targetLost = useDelay(() => fail('target-timeout'), targetPatience)

  function end() {
    jump = undefined
    retry.cancel()
    targetLost.cancel()
    metrics.note({ letterResetting: false })
  }

  function fail(reason: LetterResetFailure) {
    const { letter } = jump!
    end()
    metrics.note({ lastLetterResetFailure: reason })
    metrics.count('letterResetFailureCount')
    failed({ letter, reason })
  }

  function selectLetter(chosen: string): boolean {
    if (!props.active)
      return false
    retry.cancel()
    targetLost.cancel()
    const letter = chosen.toUpperCase()
    const begun = jump = { letter, startedAt: Date.now(), generation: props.generation, isAsked: false }
    metrics.note({ letterResetting: true, lastLetterResetFailure: '' })
    if (!scroller.value || !display.reaches(letter))
      fail('native-scroll-unavailable')
    else
      // A letter that has only come now isn't drawn before.
      void nextTick(() => jump === begun && scroll())
    return true
  }

  function scroll() {
    const { letter, startedAt } = jump!
    if (scroller.value?.show(letter)) {
      jump!.isAsked = true
      targetLost.restart()
      goTo(letter)
    }
    else if (Date.now() - startedAt < scrollPatience) {
      metrics.count('letterResetRetryCount')
      retry.restart()
    }
    else {
      fail('native-scroll-timeout')
    }
  }

  watch(() => [props.pendingLetter, props.generation] as const, ([pending, generation], [before]) => {
    if (!jump?.isAsked || pending === jump.letter)
      return
    const { letter, startedAt } = jump
    const hasCome = generation > jump.generation && props.activeLetter === letter
    if (!hasCome && before === letter)
      return fail('target-invalidated')
    if (!hasCome)
      return
    if (display.renderError.value)
      return fail('target-patch-rejected')
    end()
    metrics.note({ letterDurationMs: Date.now() - startedAt, lastMeasuredLetter: letter })
    metrics.count('letterResetCount')
  }, { flush: 'post' })
  watch(() => props.active, () => jump && end())

  return { selectLetter }
}
