import { ref, watch } from 'vue'
import { useDelay } from '@/composables/useDelay'
import { cellsOf, letterAt, missingCell, placeRows, wayToCell } from './places'
import type { VirtualListProps } from './types'
import type { DisplayRows } from './useDisplayRows'
import type { ListMetrics } from './useListMetrics'
import type { Motion } from './useMotion'
import { canLoadContactEdgeForMotion } from './viewport'

export type Edge = 'before' | 'after'

interface Surroundings {
  display: DisplayRows
  motion: Motion
  metrics: ListMetrics
  load: (edge: Edge, requestToken: number) => void
  selectLetter: (letter: string) => void
}

/** milliseconds after which a request counts as lost */
const patience = 5000
/** milliseconds without a change after which the member has come to a place */
const rest = 500

/** Asks for the rows that the member sees or is about to see: one step at a time, and the next when that has come. */
export function useEdgeRequests(props: VirtualListProps, { display, motion, metrics, load, selectLetter }: Surroundings) {
  const { target, view } = display
  const pending = ref<{ edge: Edge, token: number }>()
  let lastToken = 0
  let lastMotionId = 0
  /** the movement in which an edge asked last */
  let askedIn = 0
  let asked = new Set<string>()
  /** the letter that the directory was last told */
  let place = props.activeLetter
  const timeout = useDelay(() => {
    pending.value = undefined
    metrics.count('edgeTimeoutCount')
  }, patience)

  /** To be told once a request has been seen to, whatever came of it. False for any other than the one under way. */
  function completeEdgeRequest(edge: Edge, requestToken: number): boolean {
    if (pending.value?.edge !== edge || pending.value.token !== requestToken)
      return false
    timeout.cancel()
    pending.value = undefined
    metrics.count('edgeCompletionCount')
    return true
  }

  function look() {
    const { rows, revision, generation, buckets, pendingLetter, error, canLoadBefore, canLoadAfter } = props
    const cell = missingCell(target.value, view.value)
    arrived.restart()
    if (!props.active || cell === undefined || target.value.revision !== revision)
      return
    const from = cellsOf({ revision, buckets, rows, spacerHeight: placeRows(rows, buckets, target.value.rows, target.value.spacerHeight) })
    const way = wayToCell(cell, from, target.value, view.value)
    // Each step changes the rows, which lets the next one follow within the same movement.
    const motionId = motion.motionId.value + generation
    // The phone may have the rows, so no other request keeps them waiting but the one for another letter.
    const loading = pendingLetter !== '' && !error
    const canLoad = 'letter' in way || (way.edge === 'before' ? canLoadBefore : canLoadAfter)
    if (!canLoadContactEdgeForMotion({ armed: true, loading, pending: Boolean(pending.value), canLoad, motionId, lastMotionId }))
      return
    // A server whose letters don't have as many friends as it says would be asked for the rest for ever.
    const question = JSON.stringify([revision, cell, from, way])
    if (asked.has(question))
      return
    asked.add(question)
    lastMotionId = motionId
    if ('letter' in way)
      goTo(way.letter)
    else
      ask(way.edge)
  }

  /** The directory has run ahead to have all rows at hand. It is to open next time where the member is. */
  const arrived = useDelay(() => {
    const { active, revision, pendingLetter, error } = props
    const letter = letterAt(target.value.buckets, view.value.top)
    const question = `${revision} ${letter}`
    if (!active || !letter || letter === place || pendingLetter || error || pending.value || asked.has(question))
      return
    asked.add(question)
    goTo(letter)
  }, rest)

  function goTo(letter: string) {
    place = letter
    selectLetter(letter)
  }

  function ask(edge: Edge) {
    pending.value = { edge, token: ++lastToken }
    timeout.restart()
    const movement = motion.motionId.value
    // The same movement again: rows have come, and it still wants more.
    metrics.note({ lastEdgeTrigger: movement === askedIn ? 'guard-rearm' : 'predictive-scroll' })
    askedIn = movement
    metrics.count(edge === 'before' ? 'loadBeforeCount' : 'loadAfterCount')
    load(edge, lastToken)
  }

  watch(motion.motionId, () => asked = new Set())
  watch(() => [target.value, view.value, props.generation, props.pendingLetter, props.error, props.active, pending.value, motion.motionId.value], look, { flush: 'post', immediate: true })

  return { completeEdgeRequest, goTo }
}
