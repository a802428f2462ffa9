/*
 * Checks the scroll rules by calling them with plain numbers, without a list or a browser. Four
 * base inputs describe situations that satisfy a rule, and the cases override one field to show
 * what makes the answer flip. Many values lie at or right next to a limit, so changing a
 * comparison or a constant in the rules makes a case fail.
 */
import { expect, it } from 'vitest'
import * as policy from './scrollPolicy'

/**
 * The move of 2 px exceeds the rounding error of 1. With 1001 as the previous position it would be
 * exactly 1, which doesn't count.
 */
const moving = { armed: true, loading: false, userIntent: true, scrollTop: 1002, previousScrollTop: 1000, scrollHeight: 22_000, viewportHeight: 600 }
/**
 * Everything just suffices: now equals suppressedUntil, 20 exceeds 11 + 8 by one, and 1128 is 1000
 * plus two cells of 64.
 */
const grown = { loading: false, now: 100, suppressedUntil: 100, scrollTop: 20, baselineTop: 11, scrollHeight: 1128, baselineHeight: 1000 }
const sample = { edgeGuard: false, loading: false, viewportResetPending: false, scrollTop: 12, previousScrollTop: 10 }
/**
 * The difference of 1 px is the largest that still counts as unmoved.
 */
const kept = { anchorRetained: true, mutationType: 'append', previousRowCount: 5, retainedRowCount: 5, currentScrollTop: 10, targetY: 11 }

// The rules run while this table is built, so an exception in one of them stops the whole file and
// not just its case. NaN as the end of the suppression counts as 0. The baseline moves only below
// 100 - 8: 91 is followed, 92 isn't.
it.each([
  ['predicts with the default threshold', policy.shouldPredictContactAfterEdge({ ...moving, threshold: 0 }), true],
  ['doesn’t predict after a rounding error', policy.shouldPredictContactAfterEdge({ ...moving, previousScrollTop: 1001 }), false],
  ['doesn’t predict far from the end', policy.shouldPredictContactAfterEdge({ ...moving, scrollHeight: 30_000 }), false],
  ['arms after a real move', policy.shouldArmContactAfterEdge(109, 100, Number.NaN, 0), true],
  ['doesn’t arm while suppressed', policy.shouldArmContactAfterEdge(109, 100, 5, 4), false],
  ['moves the baseline when the member scrolls up', policy.trackContactAfterEdgeBaseline(91, 100, 0, 0), 91],
  ['keeps the baseline otherwise', policy.trackContactAfterEdgeBaseline(92, 100, 0, 0), 100],
  ['rearms after two rows were added', policy.shouldRearmContactAfterAppend(grown), true],
  ['waits for the second row', policy.shouldRearmContactAfterAppend({ ...grown, scrollHeight: 1127 }), false],
  ['waits briefly after an append while scrolling', policy.contactAfterEdgeRearmMs('append', true), 64],
  ['waits longer after other changes', policy.contactAfterEdgeRearmMs('prepend', true), 320],
  ['disarms at the edge', [8, 9, Infinity].map(distance => policy.shouldDisarmContactBeforeEdge(distance)), [true, false, true]],
  ['disarms within a given distance', policy.shouldDisarmContactBeforeEdge(9, 10), true],
  ['recognizes scrolling by the member', policy.shouldMarkContactScrollIntent(sample), true],
  ['recognizes scrolling by the list', policy.shouldMarkContactScrollIntent({ ...sample, viewportResetPending: true }), false],
  ['counts scrolling that continues after a touch', [policy.hasContactUserScrollIntent(0, 5, 5), policy.hasContactUserScrollIntent(0, 5, 6)], [true, false]],
  ['corrects more than a rounding error', [policy.shouldCorrectContactNativeScroll(0, 2), policy.shouldCorrectContactNativeScroll(0, 1)], [true, false]],
  ['prepares for a large move', [policy.shouldPrepareContactViewport(0, 129, 'reset', true), policy.shouldPrepareContactViewport(0, 129, 'noop', true)], [true, false]],
  ['keeps the position when rows are added below', policy.shouldPreserveContactNativeScroll(kept), true],
  ['but not when rows were removed', policy.shouldPreserveContactNativeScroll({ ...kept, retainedRowCount: 4 }), false],
])('%s', (_, answer, expected) => expect(answer).toEqual(expected))
