/*
 * Checks how displayed rows change into others without moving what the member sees. Short strings
 * stand for rows, so a case reads as the rows before and after. The first tests plan a change and
 * apply it to the same array, which has to end up equal to the target unless trimming is deferred.
 * The later ones follow the anchor row through replacement, trimming and the limits on rows and
 * bytes.
 */
import { expect, it } from 'vitest'
import { expandRow } from '@/shared/contactsCompact'
import type { ContactRenderRow } from '@/store/contactsDirectory/contactsDirectory.dto'
import { applyContactSegmentMutationInPlace, planContactBoundedAppendStage, planContactDeferredAppendMutation, planContactSegmentMutation } from './mutations'
import { captureContactAnchor, fitContactRowsToPatch, planContactAnchoredReplacement, planContactDeferredTrim, resolveContactAnchorSpacer, restoreContactAnchorY, sliceContactSettledWindow, virtualRowsBytes } from './rows'

/** "B" is the heading of the letter B, "1" is friend 1, and "1!" the same friend with another name. */
const rowsOf = (names: string): ContactRenderRow[] => names.split(' ').filter(Boolean).map((name) => {
  // A name that doesn't start with a number gives NaN and becomes a heading. "1!" still parses as
  // 1, so it keeps the key of friend 1 and differs only in its content.
  const uid = Number.parseInt(name)
  return uid
    ? { rowType: 'contact', qv_stable_key: `c:A:${uid}`, ...expandRow({ u: uid, l: 'A', r: name, a: '' }) }
    : { rowType: 'header', qv_stable_key: `h:${name}`, letter: name }
})
const namesOf = (rows: ContactRenderRow[] = []) => rows.map(row => row.rowType === 'contact' ? row.fuid : row.letter).join(' ')
const friends = (count: number, from = 1) => rowsOf(Array.from({ length: count }, (_, at) => from + at).join(' '))

// For "3 4 1 2" both runs have two rows, and the first one in the new order wins: 3 and 4 stay,
// and 1 and 2 are appended again. A changed or duplicated row rules out any reuse.
it.each([
  ['1 2 3', '1 2 3', 'noop', '', 0, 0],
  ['', '1 2', 'reset', '1 2', 0, 0],
  ['1 2', '', 'reset', '', 2, 0],
  ['1 2 3 4', '2 3 4 5', 'append', '5', 1, 0],
  ['1 2 8 9', '7 1 2', 'prepend', '7', 0, 2],
  ['B 2', 'A 1 B 2', 'prepend', 'A 1', 0, 0],
  ['1 2 3 4', '3 4 1 2', 'append', '1 2', 2, 0],
  ['1 2 3', '1 2! 3', 'reset', '1 2 3', 0, 0],
  ['1 1 2', '1 2', 'reset', '1 2', 0, 0],
])('plans the change from "%s" to "%s": %s', (before, after, type, batch, dropBefore, dropAfter) => {
  const [old, target] = [rowsOf(before), rowsOf(after)]
  const plan = planContactSegmentMutation(old, target)
  expect([plan.type, namesOf(plan.batchRows), plan.dropBefore, plan.dropAfter]).toEqual([type, batch, dropBefore, dropAfter])
  if (type === 'append' || type === 'prepend') {
    applyContactSegmentMutationInPlace(old, plan)
    expect(old).toEqual(target)
  }
})

// In the third case the run with 3 reaches the old end, but 1 follows later and would be displayed
// twice.
it.each([
  ['1 2 3', '2 3 4', '4'],
  ['A 1 2 3', 'A 9 3 4', '4'],
  ['1 2 3', '3 4 1', undefined],
  ['1 2 3', '1 2', undefined],
])('detects whether "%s" continues in "%s"', (before, after, batch) => {
  expect(planContactDeferredAppendMutation(rowsOf(before), rowsOf(after))?.batchRows).toEqual(batch && rowsOf(batch))
})

// The deferred append also leaves out the heading A. The plan no longer fits afterwards, because
// it was made for four rows and there are five.
it('removes rows above only when the limit requires it', () => {
  const rows = rowsOf('1 2 3 4')
  const plan = planContactSegmentMutation(rows, rowsOf('A 4 5'))
  expect(applyContactSegmentMutationInPlace(rows, plan, { deferTrim: true })).toBe(true)
  expect(namesOf(rows)).toBe('1 2 3 4 5')
  expect(applyContactSegmentMutationInPlace(rows, plan)).toBe(false)

  const long = friends(1500)
  const more = planContactSegmentMutation(long, [...long.slice(700), ...friends(60, 2000)])
  // 1560 rows are 56 too many. At row 400, 400 - 256 = 144 rows may go; at row 300 only 44, so the
  // stage is refused.
  const stage = (place: number, spacerHeight = 0) => planContactBoundedAppendStage(long, more, { scrollTop: place * 64, spacerHeight, reserveRows: 256 })
  expect(stage(400)).toMatchObject({ droppedBefore: 56, targetLocalTop: 344 * 64, placement: { spacerHeight: 3584, scrollTop: null } })
  expect(stage(300)).toBeNull()
})

it('keeps the row at the top of the screen where it is', () => {
  const rows = rowsOf('A 1 2 3')
  const anchor = captureContactAnchor(rows, 10)!
  expect([anchor, restoreContactAnchorY(rows, anchor)]).toEqual([{ stableKey: 'c:A:1', offset: -54 }, 10])
  // The position is past the end, so the last row is the anchor, and its offset of 808 is cut to
  // 63.
  expect(restoreContactAnchorY(rows, captureContactAnchor(rows, 1000))).toBe(3 * 64 + 63)
  expect([resolveContactAnchorSpacer(0, 0, 640), resolveContactAnchorSpacer(1280, 100, 640)]).toEqual([{ spacerHeight: 0, scrollTop: 640 }, { spacerHeight: 740, scrollTop: null }])

  // Friend 2 moves from row 2 to row 3, so the spacer shrinks by 64 px to keep it at 1130.
  expect(planContactAnchoredReplacement(rows, rowsOf('A 7 8 2 3'), 1000 + 130, 1000)).toMatchObject({ targetLocalTop: 194, placement: { spacerHeight: 936 } })
  expect(planContactDeferredTrim(rows, rowsOf('3 4'), 130, 0)).toMatchObject({ targetApplied: false, rows })
  expect(planContactDeferredTrim([], rows, 0, 0)).toBeNull()
})

// A quarter of 1504 is 376, so row 500 gives a start at row 124, which is friend 125. Near the end
// the start stops at 2000 - 1504 = 496.
it.each([
  [500, 125, 1504],
  [1900, 497, 1504],
  [undefined, 497, 1504],
  [3000, undefined, 0],
])('limits the rows around row %s', (place, first, length) => {
  const window = sliceContactSettledWindow(friends(2000), place === undefined ? null : { stableKey: `c:A:${place + 1}`, offset: 0 })
  expect([window[0] && Number(namesOf(window.slice(0, 1))), window.length]).toEqual([first, length])
})

it('limits an update to the rows near the top of the screen', () => {
  const rows = friends(1600)
  expect(fitContactRowsToPatch(rows, { stableKey: 'c:A:1550', offset: 0 })).toMatchObject({ trimmedStart: 0, trimmedEnd: 96, accepted: true })

  // The limit is the size of 80 rows, but rows go in chunks of 16: 100, 84, 68. So 32 are removed,
  // at the end farther from the anchor.
  const maxBytes = virtualRowsBytes(rows.slice(10, 90))
  const fit = (place: number) => fitContactRowsToPatch(rows.slice(0, 100), { stableKey: `c:A:${place}`, offset: 0 }, { maxBytes })
  expect([fit(90).trimmedStart, fit(10).trimmedEnd]).toEqual([32, 32])
  expect(fit(90).bytes).toBe(virtualRowsBytes(fit(90).rows))
  // A single row can't be divided, so nothing is sent; 2 is the size of an empty array in JSON.
  expect(fitContactRowsToPatch(rows.slice(0, 1), null, { maxBytes: 20 })).toEqual({ rows: [], bytes: 2, trimmedStart: 0, trimmedEnd: 1, overflow: true, accepted: false, attemptedBytes: virtualRowsBytes(rows.slice(0, 1)) })
})
