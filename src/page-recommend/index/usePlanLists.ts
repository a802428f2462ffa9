/*
 * Keeps four paged lists, the open tab and one set of filters that the tabs share. A fetch builds
 * its query from the filters as they are when it runs, so a change takes effect by resetting the
 * open list, which `filter` does. Opening a tab clears the filters and resets that tab's list
 * only. A page opened for a certain task searches the loaded rows once after a delay, and a
 * submitted task leaves the source list without a reload.
 */
import { computed, reactive, ref } from 'vue'
import { useDelay } from '@/composables/useDelay'
import { usePagedList } from '@/composables/usePagedList'
import { core } from '@/core'
import { useEvent } from '@/platform/events'
import { onLoad } from '@/platform/pages'
import { toInteger } from '@/shared/values'
import { getPlanData } from '../planReply'
import type { ContactRow, RowPage, TaskRow } from '../recommend.dto'
import { isOnDay, readTask, type Task } from '../task'

declare module '@/platform/events' {
  interface AppEvents {
    /** The member has submitted a recommendation task. */
    RecommendTaskSubmitted: { id: number }
  }
}

/** In the order of swiping. */
export const tabKeys = ['source', 'recommending', 'completed', 'initiate'] as const
export type TabKey = typeof tabKeys[number]

export const assignedStates = ['待提交', '已提交', '投诉列表']
export const requestStates = ['全部', '待提交', '已提交', '已确认']
export const origins = [{ name: '精选人脉推荐', value: -1 }, { name: '助力粉丝团', value: 0 }]

const emptyTexts: Record<TabKey, string> = {
  source: '暂无精选人脉',
  recommending: '暂无可推荐的优质人脉',
  completed: '暂无已添加的人脉',
  initiate: '暂无好友请求记录',
}

/**
 * The numbers are indexes into `assignedStates`, `requestStates` and `origins`.
 */
const noFilters = { date: '', assigned: 0, requests: 0, origin: 0 }
/** ms to wait for the list before it is searched for the task that the page was opened for */
const SEARCH_DELAY = 500

const isTab = (key: string | undefined): key is TabKey => tabKeys.some(tab => tab === key)

/** Each tab has its own list, so that a late reply never ends up in another tab. */
export function usePlanLists() {
  const tab = ref<TabKey>('source')
  // A copy, since `filter` writes into this object; otherwise `noFilters` itself would change and
  // could no longer clear anything.
  const filters = reactive({ ...noFilters })

  const queryFor = (page: number, filter: Record<string, unknown>) =>
    ({ page, pagesize: 20, ...filter, ...filters.date && { filter_date: filters.date } })

  // After a refusal `found` is undefined and is passed on as it is, so that no page is made up
  // from a missing reply.
  const taskList = (filter: () => Record<string, unknown>) => usePagedList({
    async fetch(page) {
      const found = await getPlanData<RowPage<TaskRow>>('recommend/list', queryFor(page, filter()))
      return found && { rows: found.list.map(row => readTask(row)), more: found.has_more }
    },
    key: task => task.id,
  })

  // For requests, index 0 adds no condition to the query. The states start with "全部", so index 2,
  // "已提交", is sent as `task_status` "1"; origin 1 is sent as `source_team_level` 0.
  const lists = {
    source: taskList(() => ({ type: 'source', task_status_filter: ['pending', 'submitted', 'complained'][filters.assigned] })),
    recommending: usePagedList({
      async fetch(page) {
        const found = await getPlanData<RowPage<ContactRow>>('recommend/list', queryFor(page, { type: 'quality' }))
        return found && { rows: found.list, more: found.has_more }
      },
      key: row => row.uid,
    }),
    completed: taskList(() => ({ type: 'completed' })),
    initiate: taskList(() => ({
      type: 'initiate',
      task_role: 'other_submit',
      ...filters.origin && { source_team_level: origins[filters.origin]!.value },
      ...filters.requests && { task_status: String(filters.requests - 1) },
    })),
  }

  // Not every server filters requests by day, so filter them here, too.
  const requests = computed(() => lists.initiate.rows.value.filter(({ created, finished }) => !filters.date || isOnDay(created || finished, filters.date)))
  // Filtering here can leave a page without rows while later pages still have matches, so the list
  // counts as empty only once it is finished.
  const shownRequests = { ...lists.initiate, rows: requests, empty: computed(() => lists.initiate.finished.value && !requests.value.length) }

  // The tab has to change first, because `filter` resets the list of the current tab.
  function open(key: TabKey) {
    tab.value = key
    filter(noFilters)
  }

  function filter(changes: Partial<typeof noFilters>) {
    Object.assign(filters, changes)
    void lists[tab.value].reset()
  }

  // Apart from the date, a filter counts only on the tab whose query uses it.
  const isFiltered = computed(() => Boolean(filters.date
    || (tab.value === 'source' && filters.assigned)
    || (tab.value === 'initiate' && (filters.requests || filters.origin))))
  const emptyText = computed(() => isFiltered.value ? '暂无符合筛选条件的数据' : emptyTexts[tab.value])

  let requestedTask = 0
  const searchSoon = useDelay(() => {
    const list = lists[tab.value]
    // The cast is needed because `list` may be any of the lists, and their `key` functions take
    // different rows. If the task isn't among the rows loaded by now, nothing is shown.
    if (list.rows.value.some(row => list.key(row as never) === requestedTask))
      core.toast('已定位到任务')
  }, SEARCH_DELAY)

  // An unknown or absent tab opens `source`. The search needs both a tab and a task id other than
  // 0.
  onLoad(({ tab: key, task_id }) => {
    open(isTab(key) ? key : 'source')
    requestedTask = toInteger(task_id)
    if (key && requestedTask)
      searchSoon.restart()
  })

  // A submitted task doesn't belong to the tasks that wait for submission.
  useEvent('RecommendTaskSubmitted', ({ id }) => !filters.assigned && lists.source.remove(id))

  /** Updates a task in each list that holds it. */
  function update(task: Task) {
    // `recommending` is left out because its rows are contacts, not tasks.
    for (const list of [lists.source, lists.completed, lists.initiate])
      list.update(task)
  }

  return { tab, filters, lists, shownRequests, open, filter, clearFilters: () => filter(noFilters), emptyText, update }
}
