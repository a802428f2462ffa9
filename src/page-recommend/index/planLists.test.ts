/*
 * Tests the plan's lists on a test page with a mocked `core.get`: the rows of each tab, the
 * parameters of a request, the search for a requested task and the removal of a submitted one.
 * Unless a test says otherwise, each request brings the tasks 1 and 2.
 */
import { flushPromises } from '@vue/test-utils'
import { afterEach, beforeEach, expect, it, vi } from 'vitest'
import { core } from '@/core'
import { CallFailed } from '@/core/callFailed'
import { emit } from '@/platform/events'
import { openTestPage } from '@/platform/testing'
import { usePlanLists } from './usePlanLists'

let plan: ReturnType<typeof usePlanLists>
let close = () => {}
/**
 * The id is also the day, so page(1, 2) has tasks of 2026-3-1 and 2026-3-2, which a date filter
 * can tell apart.
 */
const page = (...ids: number[]) => ({ type: 'success', data: { list: ids.map(task_id => ({ task_id, create_time: `2026-3-${task_id}` })), has_more: 1 } })
const get = () => vi.mocked(core.get)
const idsOf = (key: 'source' | 'initiate') => plan.lists[key].rows.value.map(({ id }) => id)

async function open(query: object = {}) {
  const opened = await openTestPage({
    setup() {
      plan = usePlanLists()
      return () => null
    },
  }, { ...query })
  close = () => opened.unmount()
  await flushPromises()
}

beforeEach(() => {
  vi.useFakeTimers()
  vi.spyOn(core, 'toast').mockReturnValue(undefined)
  vi.spyOn(core, 'get').mockResolvedValue(page(1, 2))
})
afterEach(() => {
  close()
  vi.useRealTimers()
})

// The filtered request of the first tab hangs while the second tab fails. Going back brings task
// 3, and the late task 9 must not replace it. The filter is expected to be 0 again after the
// change of tabs.
it('shows each tab its own rows only, also after a failed request and a late reply', async () => {
  await open()
  let late = (_: unknown) => {}
  get().mockReturnValueOnce(new Promise(resolve => late = resolve))
  plan.filter({ assigned: 1 })
  get().mockRejectedValueOnce(new CallFailed('network'))
  plan.open('initiate')
  await flushPromises()
  expect(plan.lists.initiate.failed.value).toBe(true)
  get().mockResolvedValueOnce(page(3))
  plan.open('source')
  await flushPromises()
  late(page(9))
  await flushPromises()
  expect([idsOf('source'), idsOf('initiate'), plan.filters.assigned]).toEqual([[3], [], 0])
})

// The filters set to 1 aren't sent as 1: the expected status and team level are both 0. The first
// request shows that unset filters are left out.
it('sends the filters that are set, and no others', async () => {
  await open({ tab: 'initiate' })
  plan.filter({ date: '2026-03-02', requests: 1, origin: 1 })
  await flushPromises()
  const requested = get().mock.calls.map(([, query]) => query)
  expect(requested).toEqual([
    { page: 1, pagesize: 20, type: 'initiate', task_role: 'other_submit' },
    { page: 1, pagesize: 20, type: 'initiate', task_role: 'other_submit', task_status: '0', source_team_level: 0, filter_date: '2026-03-02' },
  ])
  // The mock ignores the date and returns both tasks, yet only task 2 may be shown. Its 2026-3-2
  // has to match the filter's 2026-03-02, which a plain comparison of texts would miss.
  expect(plan.shownRequests.rows.value.map(({ id }) => id)).toEqual([2])
})

// The mocked rows include 2 but not 7, and only a task that is found gives a message.
it.each([[2, true], [7, false]])('tells whether the list has the requested task %i: %s', async (task_id, isFound) => {
  await open({ tab: 'source', task_id })
  await vi.advanceTimersByTimeAsync(500)
  expect(vi.mocked(core.toast).mock.calls).toEqual(isFound ? [['已定位到任务']] : [])
})

// The row must be gone right after the event, as nothing is awaited between the two.
it('removes a task that was submitted on another page', async () => {
  await open()
  emit('RecommendTaskSubmitted', { id: 1 })
  expect(idsOf('source')).toEqual([2])
})
