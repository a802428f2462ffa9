import { CONTACT_VIRTUAL_CELL_HEIGHT } from './rows'
import { CONTACT_VIRTUAL_PREDICTIVE_AFTER_PX, contactDistanceToAfterEdge } from './viewport'

/*
 * Rules for hosts that set the scroll position themselves: when to load more friends, and when not to interfere with
 * the member's scrolling. The list of this app uses useEdgeRequests.ts instead. Lengths are in px, times in ms.
 */

/** delay before the end of the list may load again, after an append while the member scrolls */
export const CONTACT_VIRTUAL_APPEND_REARM_MS = 64
/** the same after any other change */
export const CONTACT_VIRTUAL_MUTATION_REARM_MS = 320

/** smaller differences are rounding errors */
const ROUNDING_ERROR = 1
const SMALL_MOVE = 8
const LARGE_MOVE = 128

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

/** Whether the member is scrolling towards the end of the list and is near it. */
export function shouldPredictContactAfterEdge({ armed, loading, userIntent, scrollTop, previousScrollTop, threshold, scrollHeight, viewportHeight }: Prediction): boolean {
  const nearby = Math.max(0, threshold || CONTACT_VIRTUAL_PREDICTIVE_AFTER_PX)
  return armed && !loading && userIntent && areKnown(scrollTop, previousScrollTop)
    && scrollTop > previousScrollTop + ROUNDING_ERROR && contactDistanceToAfterEdge(scrollTop, scrollHeight, viewportHeight) <= nearby
}

export function shouldArmContactAfterEdge(offset: number, baseline: number, suppressedUntil: number, now: number, blocked = false): boolean {
  return !blocked && areKnown(offset, baseline) && now >= (suppressedUntil || 0) && offset > baseline + SMALL_MOVE
}

/** Returns the new baseline, which moves up when the member scrolls back. */
export function trackContactAfterEdgeBaseline(offset: number, baseline: number, suppressedUntil: number, now: number, blocked = false): number {
  const known = Number.isFinite(baseline) ? baseline : 0
  const isFollowed = !blocked && Number.isFinite(offset) && now >= (suppressedUntil || 0)
  return isFollowed && offset < known - SMALL_MOVE ? offset : known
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
    && baselineHeight > 0 && scrollTop > baselineTop + SMALL_MOVE && scrollHeight >= baselineHeight + leastGrowth
}

export const contactAfterEdgeRearmMs = (mutationType: string, ownedByMotion = false) =>
  mutationType === 'append' && ownedByMotion ? CONTACT_VIRTUAL_APPEND_REARM_MS : CONTACT_VIRTUAL_MUTATION_REARM_MS

export const shouldDisarmContactBeforeEdge = (distance: number, threshold = SMALL_MOVE) =>
  !Number.isFinite(distance) || distance <= Math.max(0, threshold || 0)

interface ScrollSample {
  edgeGuard: boolean
  loading: boolean
  viewportResetPending: boolean
  scrollTop: number
  previousScrollTop: number
}

/** Whether the member has scrolled. While the list changes, it may have scrolled by itself. */
export function shouldMarkContactScrollIntent({ edgeGuard, loading, viewportResetPending, scrollTop, previousScrollTop }: ScrollSample): boolean {
  return !edgeGuard && !loading && !viewportResetPending && areKnown(scrollTop, previousScrollTop) && Math.abs(scrollTop - previousScrollTop) > ROUNDING_ERROR
}

/** Whether the member is touching the list, or it may still be scrolling after a touch. */
export const hasContactUserScrollIntent = (touches: number, intentUntil: number, now: number) => touches > 0 || now <= intentUntil

export const shouldCorrectContactNativeScroll = (current: number, target: number) =>
  areKnown(current, target) && target >= 0 && Math.abs(current - target) > ROUNDING_ERROR

export const shouldPrepareContactViewport = (current: number, target: number, mutationType: string, anchored: boolean) =>
  mutationType !== 'noop' && anchored && areKnown(current, target) && Math.abs(current - target) > LARGE_MOVE

interface Retention {
  anchorRetained: boolean
  mutationType: string
  previousRowCount: number
  retainedRowCount: number
  currentScrollTop: number
  targetY: number
}

/** Whether the scroll position can stay as it is, for example because rows were only added below. */
export function shouldPreserveContactNativeScroll({ anchorRetained, mutationType, previousRowCount, retainedRowCount, currentScrollTop, targetY }: Retention): boolean {
  if (!anchorRetained || mutationType === 'noop')
    return anchorRetained
  return mutationType === 'append' && previousRowCount > 0 && retainedRowCount === previousRowCount
    && areKnown(currentScrollTop, targetY) && Math.abs(currentScrollTop - targetY) <= ROUNDING_ERROR
}
