import { computed, onScopeDispose, ref, shallowRef } from 'vue'
import { core } from '@/core'
import { useBusy } from '@/composables/useBusy'
import { type ListPage, usePagedList } from '@/composables/usePagedList'
import type { FollowPage, FollowRow } from '../follow/follow.dto'
import { formatRows } from '../follow/useFollowList'
import type { FolloweeUids } from './followLabels.dto'
import { MOST_CHOSEN } from './limits'

const PAGE = 20
/** ms after which all of them at once are asked for, where the server can give them */
const PATIENCE = 8000

interface FolloweesOptions {
  route: 'followlabel/following' | 'followlabel/unmarked'
  /** 0 for everybody */
  labelId: () => number
  /** what an empty list says */
  nobody: string
  /** what is said when all are chosen and there is nobody; the same unless given */
  nobodyChosen?: string
  /** Who was chosen stays so while others are looked for. */
  keepsSelection?: boolean
}

/** Those whom the member follows, to choose up to a thousand of them. */
export function useFollowees({ route, labelId, nobody, nobodyChosen = nobody, keepsSelection }: FolloweesOptions) {
  const keyword = ref('')
  const selected = shallowRef(new Set<number>())
  const { busy: choosingAll, alone } = useBusy()
  /** what was asked for before the list began anew is late */
  let question = 0
  let timer: ReturnType<typeof setTimeout> | undefined
  onScopeDispose(() => {
    question++
    clearTimeout(timer)
  })

  const filter = () => ({ keyword: keyword.value, ...route === 'followlabel/following' && { label_id: labelId() } })
  const askForAll = () => core.ask<FolloweeUids>(`${route}Uids`, filter(), { stay: true })

  async function fetchPage(page: number): Promise<ListPage<FollowRow> | undefined> {
    const reply = await core.ask<FollowPage>(route, { ...filter(), page, pagesize: PAGE }, { stay: page > 1 })
    return reply && { rows: formatRows(reply.list) }
  }

  async function fetchAll(): Promise<ListPage<FollowRow> | undefined> {
    const reply = await askForAll().catch(() => undefined)
    if (!reply)
      core.toast('加载失败，请下拉重试')
    return reply && { rows: formatRows(reply.items ?? []), more: false }
  }

  /** Finding out who has no label may take a server long; its page still counts when it comes at last. */
  async function fetchFirst(): Promise<ListPage<FollowRow> | undefined> {
    clearTimeout(timer)
    const mine = ++question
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
      }, PATIENCE)
    })
    first.then((page) => {
      if (isLate && page && mine === question)
        list.start(page)
    }, () => {}).finally(() => mine === question && clearTimeout(timer))
    return Promise.race([first, all])
  }

  const list = usePagedList<FollowRow>({ fetch: page => page === 1 ? fetchFirst() : fetchPage(page), key: row => row.uid })

  function search(text: string) {
    keyword.value = text.trim()
    void list.reset()
  }

  /** Everybody again. Who has typed something and taken it back has not searched, and keeps what was chosen. */
  function stopSearch() {
    if (keyword.value)
      search('')
  }

  function toggleSelect(uid: number) {
    const chosen = new Set(selected.value)
    if (!chosen.delete(uid)) {
      if (chosen.size >= MOST_CHOSEN) {
        core.toast(`最多选择 ${MOST_CHOSEN} 人`)
        return
      }
      chosen.add(uid)
    }
    selected.value = chosen
  }

  const toggleSelectAll = () => alone(async () => {
    if (selected.value.size) {
      selected.value = new Set()
      return
    }
    const mine = question
    const reply = await askForAll()
    if (mine !== question || !reply)
      return
    const uids = reply.uids.slice(0, MOST_CHOSEN)
    selected.value = new Set(uids)
    if (reply.capped)
      core.toast(`最多选择 ${MOST_CHOSEN} 人，已选前 ${MOST_CHOSEN}`)
    else if (!uids.length)
      core.toast(nobodyChosen)
  })

  /** in ascending order */
  const uids = computed(() => [...selected.value].sort((one, other) => one - other))

  return { list, nobody, selected, uids, choosingAll, search, stopSearch, toggleSelect, toggleSelectAll }
}

export type Followees = ReturnType<typeof useFollowees>
