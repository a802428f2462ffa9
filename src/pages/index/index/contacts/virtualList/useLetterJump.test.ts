/*
 * Tests a jump to a letter by playing the host and the clock. `beforeEach` builds a jump with
 * mocked dependencies in an effect scope. The tests then call `selectLetter` and change the
 * reactive props through `host`, which the watchers of the composable answer. Fake timers drive
 * the retries and timeouts, so the outcome shows in the mocks.
 */
import { beforeEach, expect, it, vi } from 'vitest'
import { effectScope, nextTick, reactive, ref } from 'vue'
import type { VirtualListProps } from './types'
import { useLetterJump } from './useLetterJump'

let props: VirtualListProps
let canScroll: boolean
const renderError = ref(false)
let selectLetter: ReturnType<typeof useLetterJump>['selectLetter']
const [requestLetter, onFailure, count, update] = [vi.fn(), vi.fn(), vi.fn(), vi.fn()]

/** Changes the props as the host does, one step per tick. */
async function host(...steps: Partial<VirtualListProps>[]) {
  // Each step needs its own tick, because a watcher sees changes made in the same tick as one. The
  // failure `target-invalidated` depends on the previous pending letter.
  for (const step of steps) {
    Object.assign(props, step)
    await nextTick()
  }
}

beforeEach(() => {
  vi.useFakeTimers()
  vi.resetAllMocks()
  canScroll = true
  // The ref is shared by all tests, and one of them leaves it true.
  renderError.value = false
  props = reactive({ active: true, generation: 4, activeLetter: 'A', pendingLetter: '' }) as unknown as VirtualListProps
  const scroller = ref({ inSight: { from: 0, to: 640 }, measure() {}, scrollToY: () => true, show: () => canScroll })
  effectScope().run(() => {
    ({ selectLetter } = useLetterJump(props, { scroller, display: { prepareLetter: letter => letter !== 'Q', renderError }, metrics: { count, update }, requestLetter, onFailure }))
  })
})

it('loads the friends after scrolling to the letter', async () => {
  canScroll = false
  selectLetter('m')
  await nextTick()
  expect(requestLetter).not.toHaveBeenCalled()
  canScroll = true
  await vi.advanceTimersByTimeAsync(64)
  expect(requestLetter).toHaveBeenCalledWith('M')
  // The jump began at generation 4. Generation 5 doesn't end it, because M is still pending;
  // generation 6 does, as M is now active and no longer pending.
  await host({ pendingLetter: 'M' }, { generation: 5 }, { pendingLetter: '', activeLetter: 'M', generation: 6 })
  // Outlasts the 30 s limit, which would report a failure if the finished jump hadn't cancelled
  // it.
  await vi.advanceTimersByTimeAsync(60_000)
  expect(count.mock.calls).toEqual([['letterResetRetryCount'], ['letterResetCount']])
  expect(onFailure).not.toHaveBeenCalled()
})

it.each<[string, string, () => unknown]>([
  ['native-scroll-unavailable', 'Q', () => {}],
  ['native-scroll-timeout', 'M', () => { canScroll = false }],
  ['target-timeout', 'M', () => host({ pendingLetter: 'M' })],
  ['target-invalidated', 'M', () => host({ pendingLetter: 'M' }, { pendingLetter: '', activeLetter: 'A', generation: 5 })],
  ['target-patch-rejected', 'M', () => { renderError.value = true; return host({ pendingLetter: 'M' }, { pendingLetter: '', activeLetter: 'M', generation: 5 }) }],
])('reports why a jump has failed: %s', async (reason, letter, happens) => {
  selectLetter(letter)
  await happens()
  // Exceeds both the 3 s limit for scrolling and the 30 s limit for loading.
  await vi.advanceTimersByTimeAsync(31_000)
  expect(onFailure.mock.calls).toEqual([[{ letter, reason }]])
})

it('doesn\'t report a jump that was replaced or interrupted', async () => {
  selectLetter('M')
  await host({ pendingLetter: 'M' })
  selectLetter('Z')
  // The watcher of `active` runs before the post-flush watcher, so the jump has ended by the time
  // the pending letter is seen to vanish.
  await host({ pendingLetter: 'Z' }, { active: false, pendingLetter: '' })
  await vi.advanceTimersByTimeAsync(31_000)
  expect([onFailure.mock.calls, selectLetter('B')]).toEqual([[], false])
})
