import { beforeEach, expect, it, vi } from 'vitest'
import { effectScope, nextTick, reactive, ref } from 'vue'
import type { VirtualListProps } from './types'
import { useLetterJump } from './useLetterJump'

let props: VirtualListProps
let isThere: boolean
const renderError = ref(false)
let selectLetter: ReturnType<typeof useLetterJump>['selectLetter']
const [goTo, failed, count, note] = [vi.fn(), vi.fn(), vi.fn(), vi.fn()]

/** What the host does, one step after the other. */
async function host(...steps: Partial<VirtualListProps>[]) {
  for (const step of steps) {
    Object.assign(props, step)
    await nextTick()
  }
}

beforeEach(() => {
  vi.useFakeTimers()
  vi.resetAllMocks()
  isThere = true
  renderError.value = false
  props = reactive({ active: true, generation: 4, activeLetter: 'A', pendingLetter: '' }) as unknown as VirtualListProps
  const scroller = ref({ inSight: { from: 0, to: 640 }, measure() {}, scrollToY: () => true, show: () => isThere })
  effectScope().run(() => {
    ({ selectLetter } = useLetterJump(props, { scroller, display: { reaches: letter => letter !== 'Q', renderError }, metrics: { count, note }, goTo, failed }))
  })
})

it('asks for the friends once the list is at the letter, and ends when they have come', async () => {
  isThere = false
  selectLetter('m')
  await nextTick()
  expect(goTo).not.toHaveBeenCalled()
  isThere = true
  await vi.advanceTimersByTimeAsync(64)
  expect(goTo).toHaveBeenCalledWith('M')
  await host({ pendingLetter: 'M' }, { generation: 5 }, { pendingLetter: '', activeLetter: 'M', generation: 6 })
  await vi.advanceTimersByTimeAsync(60_000)
  expect(count.mock.calls).toEqual([['letterResetRetryCount'], ['letterResetCount']])
  expect(failed).not.toHaveBeenCalled()
})

it.each<[string, string, () => unknown]>([
  ['native-scroll-unavailable', 'Q', () => {}],
  ['native-scroll-timeout', 'M', () => { isThere = false }],
  ['target-timeout', 'M', () => host({ pendingLetter: 'M' })],
  ['target-invalidated', 'M', () => host({ pendingLetter: 'M' }, { pendingLetter: '', activeLetter: 'A', generation: 5 })],
  ['target-patch-rejected', 'M', () => { renderError.value = true; return host({ pendingLetter: 'M' }, { pendingLetter: '', activeLetter: 'M', generation: 5 }) }],
])('says what a jump failed for: %s', async (reason, letter, happens) => {
  selectLetter(letter)
  await happens()
  await vi.advanceTimersByTimeAsync(31_000)
  expect(failed.mock.calls).toEqual([[{ letter, reason }]])
})

it('says nothing of a jump that another one overtakes or that the member leaves', async () => {
  selectLetter('M')
  await host({ pendingLetter: 'M' })
  selectLetter('Z')
  await host({ pendingLetter: 'Z' }, { active: false, pendingLetter: '' })
  await vi.advanceTimersByTimeAsync(31_000)
  expect([failed.mock.calls, selectLetter('B')]).toEqual([[], false])
})
