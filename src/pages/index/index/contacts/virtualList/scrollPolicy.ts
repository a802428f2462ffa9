import { CONTACT_VIRTUAL_CELL_HEIGHT } from './rows'
import { CONTACT_VIRTUAL_PREDICTIVE_AFTER_PX, contactDistanceToAfterEdge } from './viewport'

/*
 * When a host that moves the list by itself may ask for more friends, and when it must leave the scroll position to the
 * finger. The app's own list goes by movements instead, see useEdgeRequests.ts. Lengths are px, times milliseconds.
 */

/** before the end may ask again: after an append in the member's own movement, and after any other change */
export const CONTACT_VIRTUAL_APPEND_REARM_MS = 64
export const CONTACT_VIRTUAL_MUTATION_REARM_MS = 320

/** less is no movement but a rounding */
const rounding = 1
const smallMove = 8
const largeMove = 128

const areKnown = (...lengths: number[]) => lengths.every(Number.isFinite)

interface Prediction {
  armed: boolean
  loading: boolean
  userIntent: boolean
  scrollTop: number
  previousScrollTop: number
  threshold?: number
  scrollHeight: number
  viewportHeight: number
}

/** The member moves towards the end and will soon be there. */
export function shouldPredictContactAfterEdge({ armed, loading, userIntent, scrollTop, previousScrollTop, threshold, scrollHeight, viewportHeight }: Prediction): boolean {
  const nearby = Math.max(0, threshold || CONTACT_VIRTUAL_PREDICTIVE_AFTER_PX)
  return armed && !loading && userIntent && areKnown(scrollTop, previousScrollTop)
    && scrollTop > previousScrollTop + rounding && contactDistanceToAfterEdge(scrollTop, scrollHeight, viewportHeight) <= nearby
}

export function shouldArmContactAfterEdge(offset: number, baseline: number, suppressedUntil: number, now: number, blocked = false): boolean {
  return !blocked && areKnown(offset, baseline) && now >= (suppressedUntil || 0) && offset > baseline + smallMove
}

/** The baseline follows a member who moves back up. */
export function trackContactAfterEdgeBaseline(offset: number, baseline: number, suppressedUntil: number, now: number, blocked = false): number {
  const known = Number.isFinite(baseline) ? baseline : 0
  const isFollowed = !blocked && Number.isFinite(offset) && now >= (suppressedUntil || 0)
  return isFollowed && offset < known - smallMove ? offset : known
}

interface Growth {
  loading: boolean
  now: number
  suppressedUntil: number
  scrollTop: number
  baselineTop: number
  scrollHeight: number
  baselineHeight: number
  cellHeight?: number
}

export function shouldRearmContactAfterAppend({ loading, now, suppressedUntil, scrollTop, baselineTop, scrollHeight, baselineHeight, cellHeight }: Growth): boolean {
  const leastGrowth = 2 * (cellHeight || CONTACT_VIRTUAL_CELL_HEIGHT)
  return !loading && now >= suppressedUntil && areKnown(scrollTop, baselineTop, scrollHeight, baselineHeight)
    && baselineHeight > 0 && scrollTop > baselineTop + smallMove && scrollHeight >= baselineHeight + leastGrowth
}

export const contactAfterEdgeRearmMs = (mutationType: string, ownedByMotion = false) =>
  mutationType === 'append' && ownedByMotion ? CONTACT_VIRTUAL_APPEND_REARM_MS : CONTACT_VIRTUAL_MUTATION_REARM_MS

export const shouldDisarmContactBeforeEdge = (distance: number, threshold = smallMove) =>
  !Number.isFinite(distance) || distance <= Math.max(0, threshold || 0)

interface ScrollSample {
  edgeGuard: boolean
  loading: boolean
  viewportResetPending: boolean
  scrollTop: number
  previousScrollTop: number
}

/** The list itself moves while it changes; all other movement is the member's. */
export function shouldMarkContactScrollIntent({ edgeGuard, loading, viewportResetPending, scrollTop, previousScrollTop }: ScrollSample): boolean {
  return !edgeGuard && !loading && !viewportResetPending && areKnown(scrollTop, previousScrollTop) && Math.abs(scrollTop - previousScrollTop) > rounding
}

/** A finger is down, or what it set going hasn't ended yet. */
export const hasContactUserScrollIntent = (touches: number, intentUntil: number, now: number) => touches > 0 || now <= intentUntil

export const shouldCorrectContactNativeScroll = (current: number, target: number) =>
  areKnown(current, target) && target >= 0 && Math.abs(current - target) > rounding

export const shouldPrepareContactViewport = (current: number, target: number, mutationType: string, anchored: boolean) =>
  mutationType !== 'noop' && anchored && areKnown(current, target) && Math.abs(current - target) > largeMove

interface Retention {
  anchorRetained: boolean
  mutationType: string
  previousRowCount: number
  retainedRowCount: number
  currentScrollTop: number
  targetY: number
}

/** What is only added below moves nothing that shows. */
export function shouldPreserveContactNativeScroll({ anchorRetained, mutationType, previousRowCount, retainedRowCount, currentScrollTop, targetY }: Retention): boolean {
  if (!anchorRetained || mutationType === 'noop')
    return anchorRetained
  return mutationType === 'append' && previousRowCount > 0 && retainedRowCount === previousRowCount
    && areKnown(currentScrollTop, targetY) && Math.abs(currentScrollTop - targetY) <= rounding
}
