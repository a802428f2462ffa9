/*
 * Passes revisions of the directory to the displayed rows and checks which rows appear and where
 * the list scrolls. The scroller is simulated: its visible part is a plain value that the tests
 * set and that the code under test moves through scrollToY. Changed props reach the display
 * through its watchers, so provide waits for them before a test reads anything. Names contain
 * their revision, which tells old rows from new ones.
 */
import { beforeEach, expect, it, vi } from 'vitest'
import { effectScope, nextTick, reactive, ref } from 'vue'
import { createContactPage } from '@/store/contactsDirectory/format'
import { flattenContactPages } from '@/store/contactsDirectory/segments'
import type { VirtualListProps } from './types'
import { type DisplayRows, useDisplayRows } from './useDisplayRows'
import type { ListMetrics } from './useListMetrics'

const cell = 64
let props: VirtualListProps
let display: DisplayRows
/** ms until the list has stopped scrolling */
let timeUntilIdle: number
/**
 * Scrolling by the display ends up in inSight, where the tests read it, while show only records
 * its call and moves nothing.
 */
const scroller = ref({ inSight: { from: 0, to: 640 }, measure() {}, scrollToY: (top: number) => scrollTo(top / cell), show: vi.fn(() => true) })

/**
 * Takes fractions for a partly hidden row and negative numbers for content above the first letter.
 * The screen is ten rows high.
 */
function scrollTo(row: number) {
  scroller.value.inSight = { from: row * cell, to: row * cell + 640 }
  return true
}

/** Passes friends of one letter to the list, as the directory does. */
async function provide(revision: string, letter: string, uids: number[], counts: Record<string, number>) {
  const rows = uids.map(u => ({ u, l: letter, r: `${u} in ${revision}`, a: '' }))
  const page = createContactPage(1, { ok: true, stale: false, revision, l: letter, rows, first_fuid: uids[0], last_fuid: uids.at(-1), has_before: false, has_after: false, checksum: '0'.repeat(64) })
  const { renderRows } = flattenContactPages([page.key], new Map([[page.key, page]]))
  Object.assign(props, { revision, rows: renderRows, generation: props.generation + 1, buckets: Object.entries(counts).map(([l, c]) => ({ l, c })) })
  // The first tick runs the watcher. The display itself waits a tick before it scrolls, and the
  // second one lets that finish.
  await nextTick()
  await nextTick()
}

const range = (from: number, to: number) => Array.from({ length: to - from }, (_, at) => from + at)
/**
 * Gives undefined if the letter is unknown or the row isn't loaded.
 */
const row = (letter: string, place: number) => display.groups.value.find(group => group.letter === letter)?.list.at(place)?.remark

beforeEach(() => {
  vi.useFakeTimers()
  timeUntilIdle = 0
  // The scroller is shared by the tests, so the position of the previous one has to be reset
  // before the display reads it.
  scrollTo(0)
  props = reactive({ rows: [], generation: 0, revision: '', buckets: [] }) as unknown as VirtualListProps
  const metrics = { recordRows() {}, recordReplacement() {}, count() {} } as unknown as ListMetrics
  effectScope().run(() => {
    display = useDisplayRows(props, { scroller, motion: { timeUntilIdle: () => timeUntilIdle } as never, metrics, onOverflow() {} })
  })
})

it('opens at the letter where the member left the list, even with other content above the friends', async () => {
  // A position above zero would count as already scrolled, and the letter wouldn't be shown.
  scrollTo(-3)
  await provide('1', 'B', range(500, 550), { A: 100, B: 50 })
  expect(scroller.value.show).toHaveBeenCalledWith('B')
})

it('keeps the top row in place when friends are added above, and waits until scrolling has ended', async () => {
  await provide('1', 'A', range(100, 200), { A: 100, B: 50 })
  scrollTo(24.5)
  timeUntilIdle = 32
  await provide('2', 'A', range(90, 200), { A: 110, B: 50 })
  expect([row('A', 0), scroller.value.inSight.from / cell]).toEqual(['100 in 1', 24.5])
  timeUntilIdle = 0
  // The retry was scheduled 32 ms ahead, so 50 ms are enough for it to run.
  await vi.advanceTimersByTimeAsync(50)
  // Ten friends were added above, so row 24.5 becomes 34.5. Friend 123 is at the top both times,
  // still half hidden.
  expect([row('A', 0), scroller.value.inSight.from / cell]).toEqual(['90 in 2', 34.5])
})

it('shows the old rows until the new revision fills the screen', async () => {
  await provide('1', 'A', range(100, 200), { A: 100, B: 50 })
  await provide('1', 'B', range(500, 550), { A: 100, B: 50 })
  // The header of A, its 100 friends and the header of B take rows 0 to 101, so row 110 is the
  // friend at place 8 of B.
  scrollTo(110)
  await provide('1', 'B', range(500, 550), { A: 100, B: 50 })
  expect(row('B', 8)).toBe('508 in 1')
  // The new revision has only rows of A so far. They don't cover the screen, so they are held back
  // although the list is idle.
  await provide('2', 'A', range(100, 199), { A: 99, B: 50 })
  expect(row('B', 8)).toBe('508 in 1')
  await provide('2', 'B', range(500, 550), { A: 99, B: 50 })
  // A has lost one friend, so the same friend of B moves from row 110 to 109.
  expect([row('B', 8), scroller.value.inSight.from / cell]).toEqual(['508 in 2', 109])
})

it('stays at the top when a friend is added there', async () => {
  await provide('1', 'A', range(100, 200), { A: 100, B: 50 })
  // The content above the friends is in sight, so no row has to stay in place and the new friend
  // may push the others down.
  scrollTo(-2)
  await provide('2', 'A', range(99, 200), { A: 101, B: 50 })
  expect([row('A', 0), scroller.value.inSight.from / cell]).toEqual(['99 in 2', -2])
})
