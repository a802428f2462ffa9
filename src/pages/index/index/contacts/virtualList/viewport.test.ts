/*
 * Checks the scroll calculations with plain numbers, without a page or a clock. The tables start
 * from one default state and override single fields, so each case shows what that field changes.
 */
import { expect, it } from 'vitest'
import { canLoadContactEdgeForMotion, clampContactScrollTopToViewport, contactDeferredTrimDelay, contactDistanceToAfterEdge, countContactVisibleNodes, measureContactViewportCoverage } from './viewport'

it('limits scrolling to the end of the list, and measures the distance to it', () => {
  // 50 rows of 64 px are 3200 px high, less the 640 px screen gives 2560. With an unknown height
  // of 0 the position stays as it is.
  expect([clampContactScrollTopToViewport(5000, 0, 50, 64, 640), clampContactScrollTopToViewport(5000, 0, 50, 64, 0)]).toEqual([2560, 5000])
  expect([contactDistanceToAfterEdge(1000, 5000, 800), contactDistanceToAfterEdge(1000, 0, 800)]).toEqual([3200, Infinity])
})

it.each([
  [true, {}],
  [false, { motionId: 3 }],
  [false, { motionId: 0 }],
  [false, { trimPending: true }],
  [true, { trimPending: true, allowPendingTrim: true }],
  [false, { pending: true }],
])('allows a request: %s with %o', (may, state) => {
  expect(canLoadContactEdgeForMotion({ armed: true, loading: false, pending: false, canLoad: true, motionId: 4, lastMotionId: 3, ...state })).toBe(may)
})

it.each([
  [270, { scrolling: true }],
  [110, {}],
  [100, { lastScrollAt: 0 }],
  [0, { lastScrollAt: 0, readyAt: 0 }],
  [32, { lastScrollAt: 0, readyAt: 0, touching: true }],
])('waits %i ms before rows are replaced: %o', (delay, timing) => {
  // The longest wait wins: scrolling gives 950 + 320 - 1000 = 270, a recent scroll 950 + 160 -
  // 1000 = 110, and `readyAt` alone 100.
  expect(contactDeferredTrimDelay({ now: 1000, readyAt: 1100, lastScrollAt: 950, quietMs: 160, touchRetryMs: 32, scrollEndFallbackMs: 320, scrolling: false, touching: false, ...timing })).toBe(delay)
})

it('measures how much of the screen rows cover', () => {
  const viewport = { top: 0, height: 640 }
  // The last row begins exactly at the lower edge, so it isn't visible. The second shows only 40
  // of its 64 px, hence 64 + 40 = 104 covered.
  const rows = [0, 600, 640].map(top => ({ top, height: 64 }))
  expect(countContactVisibleNodes(rows, viewport)).toBe(2)
  expect(measureContactViewportCoverage(rows, viewport, 1000)).toEqual({ coveredHeight: 104, expectedHeight: 640, ratio: 0.1625 })
  // The rows overlap between 32 and 64, which counts once: 128, not 160.
  expect(measureContactViewportCoverage([{ top: 0, height: 64 }, { top: 32, height: 96 }], viewport, 200).coveredHeight).toBe(128)
  expect([measureContactViewportCoverage([], viewport, 0).ratio, measureContactViewportCoverage([], { top: 5, height: 0 }).ratio, countContactVisibleNodes([])]).toEqual([1, -1, -1])
})
