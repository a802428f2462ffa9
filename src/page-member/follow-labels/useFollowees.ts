import { computed, onScopeDispose, ref, shallowRef } from 'vue'
import { useBusy } from '@/composables/useBusy'
import { useLatestRequest } from '@/composables/useLatestRequest'
import { type ListPage, usePagedList } from '@/composables/usePagedList'
import { core } from '@/core'
import type { FollowPage, FollowRow } from '../follow/follow.dto'
import { formatRows } from '../follow/useFollowList'
import type { FolloweeUids } from './followLabels.dto'
import { MAX_SELECTED } from './limits'

const PAGE_SIZE = 20
/** ms to wait for the first page before the whole list is requested instead */
const FIRST_PAGE_TIMEOUT = 8000

interface FolloweesOptions {
  route: 'followlabel/following' | 'followlabel/unmarked'
  /** 0 for all followed members */
  labelId: () => number
  /** text of an empty list */
  nobody: string
  /** message when "select all" finds nobody; `nobody` unless given */
  nobodyChosen?: string
  /** A search keeps the selection. */
  keepsSelection?: boolean
}

/** The followed members, of whom up to a thousand can be selected. */
export function useFollowees({ route, labelId, nobody, nobodyChosen = nobody, keepsSelection }: FolloweesOptions) {
  const keyword = ref('')
  const selected = shallowRef(new Set<number>())
  const { busy: selectingAll, runExclusive } = useBusy()
  const lists = useLatestRequest()
  /** false once another first page has been requested */
  let isSameList = lists.begin()
  let timer: ReturnType<typeof setTimeout> | undefined
  onScopeDispose(() => clearTimeout(timer))

  const filter = () => ({ keyword: keyword.value, ...route === 'followlabel/following' && { label_id: labelId() } })
  const fetchUids = () => core.ask<FolloweeUids>(`${route}Uids`, filter(), { stay: true })

  async function fetchPage(page: number): Promise<ListPage<FollowRow> | undefined> {
    const reply = await core.ask<FollowPage>(route, { ...filter(), page, pagesize: PAGE_SIZE }, { stay: page > 1 })
    return reply && { rows: formatRows(reply.list) }
  }

  async function fetchAll(): Promise<ListPage<FollowRow> | undefined> {
    const reply = await fetchUids().catch(() => undefined)
    if (!reply)
      core.toast('加载失败，请下拉重试')
    return reply && { rows: formatRows(reply.items ?? []), more: false }
  }

  /**
   * Loads the first page. Servers may be slow to find unlabelled members, so after a timeout the whole list is
   * requested. The first page still counts if it arrives later.
   */
  async function fetchFirst(): Promise<ListPage<FollowRow> | undefined> {
    clearTimeout(timer)
    const isLatest = isSameList = lists.begin()
    if (!keepsSelection)
      selected.value = new Set()
    const first = fetchPage(1)
    if (route !== 'followlabel/unmarked')
      return first
    let isLate = false
    const all = new Promise<ListPage<FollowRow> | undefined>((resolve) => {
      timer = setTimeout(() => {
        isLate = true
        resolve(fetchAll())
      }, FIRST_PAGE_TIMEOUT)
    })
    first.then((page) => {
      if (isLate && page && isLatest())
        list.start(page)
    }, () => {}).finally(() => isLatest() && clearTimeout(timer))
    return Promise.race([first, all])
  }

  const list = usePagedList<FollowRow>({ fetch: page => page === 1 ? fetchFirst() : fetchPage(page), key: row => row.uid })

  function search(text: string) {
    keyword.value = text.trim()
    void list.reset()
  }

  /** Ends a search. If there was none, the list and the selection stay. */
  function stopSearch() {
    if (keyword.value)
      search('')
  }

  function toggleSelect(uid: number) {
    const chosen = new Set(selected.value)
    if (!chosen.delete(uid)) {
      if (chosen.size >= MAX_SELECTED) {
        core.toast(`最多选择 ${MAX_SELECTED} 人`)
        return
      }
      chosen.add(uid)
    }
    selected.value = chosen
  }

  const toggleSelectAll = () => runExclusive(async () => {
    if (selected.value.size) {
      selected.value = new Set()
      return
    }
    const isLatest = isSameList
    const reply = await fetchUids()
    // What the member has selected by hand since stays.
    if (!isLatest() || !reply || selected.value.size)
      return
    const uids = reply.uids.slice(0, MAX_SELECTED)
    selected.value = new Set(uids)
    if (reply.capped)
      core.toast(`最多选择 ${MAX_SELECTED} 人，已选前 ${MAX_SELECTED}`)
    else if (!uids.length)
      core.toast(nobodyChosen)
  })

  /** in ascending order */
  const uids = computed(() => [...selected.value].sort((one, other) => one - other))

  return { list, nobody, selected, uids, selectingAll, search, stopSearch, toggleSelect, toggleSelectAll }
}

export type Followees = ReturnType<typeof useFollowees>
