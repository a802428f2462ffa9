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
/** milliseconds until the list is at rest */
let restsIn: number
const scroller = ref({ inSight: { from: 0, to: 640 }, measure() {}, scrollToY: (top: number) => look(top / cell), show: vi.fn(() => true) })

function look(row: number) {
  scroller.value.inSight = { from: row * cell, to: row * cell + 640 }
  return true
}

/** What the directory hands out: friends of one letter. */
async function hand(revision: string, letter: string, uids: number[], counts: Record<string, number>) {
  const rows = uids.map(u => ({ u, l: letter, r: `${u} in ${revision}`, a: '' }))
  const page = createContactPage(1, { ok: true, stale: false, revision, l: letter, rows, first_fuid: uids[0], last_fuid: uids.at(-1), has_before: false, has_after: false, checksum: '0'.repeat(64) })
  const { renderRows } = flattenContactPages([page.key], new Map([[page.key, page]]))
  Object.assign(props, { revision, rows: renderRows, generation: props.generation + 1, buckets: Object.entries(counts).map(([l, c]) => ({ l, c })) })
  await nextTick()
  await nextTick()
}

const range = (from: number, to: number) => Array.from({ length: to - from }, (_, at) => from + at)
const row = (letter: string, place: number) => display.groups.value.find(group => group.letter === letter)?.list.at(place)?.remark

beforeEach(() => {
  vi.useFakeTimers()
  restsIn = 0
  look(0)
  props = reactive({ rows: [], generation: 0, revision: '', buckets: [] }) as unknown as VirtualListProps
  const metrics = { patched() {}, moved() {}, count() {} } as unknown as ListMetrics
  effectScope().run(() => {
    display = useDisplayRows(props, { scroller, motion: { restsIn: () => restsIn } as never, metrics, overflown() {} })
  })
})

it('opens at the letter where the member was, below what stands above the friends', async () => {
  look(-3)
  await hand('1', 'B', range(500, 550), { A: 100, B: 50 })
  expect(scroller.value.show).toHaveBeenCalledWith('B')
})

it('keeps the friend at the top of the screen there when others come above, and waits for the finger', async () => {
  await hand('1', 'A', range(100, 200), { A: 100, B: 50 })
  look(24.5)
  restsIn = 32
  await hand('2', 'A', range(90, 200), { A: 110, B: 50 })
  expect([row('A', 0), scroller.value.inSight.from / cell]).toEqual(['100 in 1', 24.5])
  restsIn = 0
  await vi.advanceTimersByTimeAsync(50)
  expect([row('A', 0), scroller.value.inSight.from / cell]).toEqual(['90 in 2', 34.5])
})

it('shows what was there until the rows in sight have come anew', async () => {
  await hand('1', 'A', range(100, 200), { A: 100, B: 50 })
  await hand('1', 'B', range(500, 550), { A: 100, B: 50 })
  look(110)
  await hand('1', 'B', range(500, 550), { A: 100, B: 50 })
  expect(row('B', 8)).toBe('508 in 1')
  await hand('2', 'A', range(100, 199), { A: 99, B: 50 })
  expect(row('B', 8)).toBe('508 in 1')
  await hand('2', 'B', range(500, 550), { A: 99, B: 50 })
  expect([row('B', 8), scroller.value.inSight.from / cell]).toEqual(['508 in 2', 109])
})

it('stays at the very top when somebody new stands there', async () => {
  await hand('1', 'A', range(100, 200), { A: 100, B: 50 })
  look(-2)
  await hand('2', 'A', range(99, 200), { A: 101, B: 50 })
  expect([row('A', 0), scroller.value.inSight.from / cell]).toEqual(['99 in 2', -2])
})
