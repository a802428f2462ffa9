import { CONTACT_VIRTUAL_CELL_HEIGHT } from './rows'

/* Calculations with the scroll position and the visible part of the list. All lengths are in px. */

/** distance from the first loaded row at which the rows above it are loaded */
export const CONTACT_VIRTUAL_EDGE_THRESHOLD_PX = 16384
/** the same for the last row; larger, since members mostly scroll down */
export const CONTACT_VIRTUAL_PREDICTIVE_AFTER_PX = 20480
/** the part of the screen that rows have to cover */
export const CONTACT_VIRTUAL_MIN_VIEWPORT_COVERAGE = 0.9

export function clampContactScrollTopToViewport(scrollTop: number, spacerHeight: number, rowCount: number, cellHeight = CONTACT_VIRTUAL_CELL_HEIGHT, viewportHeight = 0): number {
  const offset = Math.max(0, scrollTop)
  const most = Math.max(0, spacerHeight + rowCount * cellHeight - viewportHeight)
  return viewportHeight > 0 ? Math.min(offset, most) : offset
}

/** Returns Infinity while a height is unknown, so that nothing is loaded. */
export function contactDistanceToAfterEdge(scrollTop: number, scrollHeight: number, viewportHeight: number): number {
  const isKnown = scrollHeight > 0 && viewportHeight > 0 && Number.isFinite(scrollTop)
  return isKnown ? Math.max(0, scrollHeight - Math.max(0, scrollTop) - viewportHeight) : Infinity
}

interface EdgeState {
  armed: boolean
  /** New rows are waiting to replace the displayed ones. */
  trimPending?: boolean
  allowPendingTrim?: boolean
  loading: boolean
  /** A request of this edge is pending. */
  pending: boolean
  canLoad: boolean
  /** incremented with each scroll movement */
  motionId: number
  /** the movement of the last request */
  lastMotionId: number
}

/** Allows one request in each scroll movement. */
export function canLoadContactEdgeForMotion({ armed, trimPending, allowPendingTrim, loading, pending, canLoad, motionId, lastMotionId }: EdgeState): boolean {
  return armed && (!trimPending || allowPendingTrim === true) && !loading && !pending && canLoad
    && Number.isInteger(motionId) && motionId > 0 && motionId !== lastMotionId
}

interface TrimTiming {
  now: number
  readyAt: number
  /** 0 for never */
  lastScrollAt: number
  quietMs: number
  touchRetryMs: number
  scrollEndFallbackMs: number
  scrolling: boolean
  touching: boolean
}

/** ms until rows may be replaced, which has to wait while the list is touched or scrolling */
export function contactDeferredTrimDelay({ now, readyAt, lastScrollAt, quietMs, touchRetryMs, scrollEndFallbackMs, scrolling, touching }: TrimTiming): number {
  return Math.max(
    0,
    readyAt - now,
    lastScrollAt ? lastScrollAt + quietMs - now : 0,
    lastScrollAt && scrolling ? lastScrollAt + Math.max(quietMs, scrollEndFallbackMs) - now : 0,
    touching ? touchRetryMs : 0,
  )
}

interface Rectangle {
  top: number
  height: number
  bottom?: number
}

const bottomOf = ({ top, height, bottom }: Rectangle) => bottom ?? top + height
const overlaps = (viewport: Rectangle) => (row: Rectangle) => bottomOf(row) > viewport.top && row.top < bottomOf(viewport)
const isUsable = (viewport?: Rectangle): viewport is Rectangle => Boolean(viewport && bottomOf(viewport) > viewport.top)

/** Returns -1 while the viewport is unknown. */
export const countContactVisibleNodes = (rows: Rectangle[], viewport?: Rectangle) =>
  isUsable(viewport) ? rows.filter(overlaps(viewport)).length : -1

/** How much of the `expected` height the rows cover on the screen. `ratio` is -1 while the viewport is unknown. */
export function measureContactViewportCoverage(rows: Rectangle[], viewport: Rectangle | undefined, expected = Infinity) {
  if (!isUsable(viewport))
    return { coveredHeight: 0, expectedHeight: 0, ratio: -1 }
  const expectedHeight = Math.min(bottomOf(viewport) - viewport.top, expected)
  if (expectedHeight <= 0)
    return { coveredHeight: 0, expectedHeight: 0, ratio: 1 }
  let reached = viewport.top
  let covered = 0
  for (const row of rows.filter(overlaps(viewport)).sort((a, b) => a.top - b.top)) {
    const end = Math.min(bottomOf(row), bottomOf(viewport))
    covered += Math.max(0, end - Math.max(row.top, reached))
    reached = Math.max(reached, end)
  }
  const coveredHeight = Math.min(expectedHeight, covered)
  return { coveredHeight, expectedHeight, ratio: coveredHeight / expectedHeight }
}
