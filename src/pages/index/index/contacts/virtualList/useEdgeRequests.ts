import { ref, watch } from 'vue'
import { useDelay } from '@/composables/useDelay'
import { cellsOf, fillsView, letterAt, missingCell, placeRows, requestForCell } from './places'
import type { VirtualListProps } from './types'
import type { DisplayRows } from './useDisplayRows'
import type { ListMetrics } from './useListMetrics'
import type { Motion } from './useMotion'
import { canLoadContactEdgeForMotion } from './viewport'

export type Edge = 'before' | 'after'

interface Dependencies {
  display: DisplayRows
  motion: Motion
  metrics: ListMetrics
  load: (edge: Edge, requestToken: number) => void
  selectLetter: (letter: string) => void
}

/** ms after which a request counts as failed */
const REQUEST_TIMEOUT = 5000
/** ms without a change after which the directory is told the visible letter */
const LETTER_DELAY = 500

/** Loads rows that are missing on the screen or near it, one request at a time. */
export function useEdgeRequests(props: VirtualListProps, { display, motion, metrics, load, selectLetter }: Dependencies) {
  const { target, view } = display
  const pending = ref<{ edge: Edge, token: number }>()
  let lastToken = 0
  let lastMotionId = 0
  /** the requests of the current scroll movement, none of which is repeated */
  let sent = new Set<string>()
  /** the letter that was last requested from the directory */
  let requestedLetter = props.activeLetter
  /** The directory keeps a letter pending after its request has failed, even once the error is gone. */
  let failedLetter = ''
  const isLetterLoading = () => props.pendingLetter !== '' && props.pendingLetter !== failedLetter
  const timeout = useDelay(() => {
    pending.value = undefined
    metrics.count('edgeTimeoutCount')
  }, REQUEST_TIMEOUT)

  /** The host calls this when a request has ended, even if it failed. Returns false if that request isn't pending. */
  function completeEdgeRequest(edge: Edge, requestToken: number): boolean {
    if (pending.value?.edge !== edge || pending.value.token !== requestToken)
      return false
    timeout.cancel()
    pending.value = undefined
    metrics.count('edgeCompletionCount')
    return true
  }

  function requestMissingRows() {
    const { rows, revision, generation, buckets, canLoadBefore, canLoadAfter } = props
    const cell = missingCell(target.value, view.value)
    letterUpdate.restart()
    if (!props.active || cell === undefined || target.value.revision !== revision)
      return
    const segment = cellsOf({ revision, buckets, rows, spacerHeight: placeRows(rows, buckets, target.value.rows, target.value.spacerHeight) })
    const request = requestForCell(cell, segment, target.value, view.value)
    // A new generation counts as a new movement, so that the next request can follow during the same scrolling.
    const motionId = motion.motionId.value + generation
    // Only a loading letter blocks the request. It needn't wait for other requests, since the rows may be cached.
    const loading = isLetterLoading()
    const canLoad = 'letter' in request || (request.edge === 'before' ? canLoadBefore : canLoadAfter)
    if (!canLoadContactEdgeForMotion({ armed: true, loading, pending: Boolean(pending.value), canLoad, motionId, lastMotionId }))
      return
    // Prevents endless requests if a letter has fewer friends than the server says.
    const key = JSON.stringify([revision, cell, segment, request])
    if (sent.has(key))
      return
    sent.add(key)
    lastMotionId = motionId
    if ('letter' in request)
      requestLetter(request.letter)
    else
      requestEdge(request.edge)
  }

  /** Tells the directory the visible letter, so that it opens there next time. Loading ahead may have moved it. */
  const letterUpdate = useDelay(() => {
    const { active, revision, error } = props
    const letter = letterAt(target.value.buckets, view.value.top)
    const key = `${revision} ${letter}`
    if (!active || !letter || letter === requestedLetter || isLetterLoading() || error || pending.value || sent.has(key))
      return
    sent.add(key)
    requestLetter(letter)
  }, LETTER_DELAY)

  function requestLetter(letter: string) {
    requestedLetter = letter
    failedLetter = ''
    selectLetter(letter)
  }

  function requestEdge(edge: Edge) {
    pending.value = { edge, token: ++lastToken }
    timeout.restart()
    metrics.update({ lastEdgeTrigger: motion.timeUntilIdle() ? scrollTrigger(edge) : undefined })
    metrics.count(edge === 'before' ? 'loadBeforeCount' : 'loadAfterCount')
    load(edge, lastToken)
  }

  function scrollTrigger(edge: Edge) {
    if (fillsView(target.value, view.value))
      return 'predictive-scroll'
    return edge === 'before' ? 'scrolltoupper' : 'scrolltolower'
  }

  watch(motion.motionId, () => sent = new Set())
  watch(() => props.error, (error) => {
    if (error) {
      failedLetter = props.pendingLetter
    }
    else if (!props.loading) {
      // The server answers again, and the strip for a retry is gone: what has failed is repeated without a new movement.
      sent = new Set()
      lastMotionId = 0
    }
  })
  watch(() => [target.value, view.value, props.generation, props.pendingLetter, props.error, props.active, pending.value, motion.motionId.value], requestMissingRows, { flush: 'post', immediate: true })

  return { completeEdgeRequest, requestLetter }
}
