import { ref } from 'vue'
import { type ListPage, usePagedList } from '@/composables/usePagedList'
import { core } from '@/core'
import { shapeOf } from '@/core/shapes'
import { onLoad, onShow } from '@/platform/pages'
import { isRecord, parseRecord } from '@/shared/values'
import { isRefused } from '@/utils/requests/replyPayload'
import type { ContributionDetailRow, ContributionPage } from './advDetail.dto'

const PAGE_SIZE = 15

const types = { personal: 1, team: 2 }
export type DetailTab = keyof typeof types

/** Servers send rows as a list, or as a record by position. */
const rowsIn = (list: unknown) => isRecord(list) ? Object.entries(list).sort(([one], [other]) => Number(one) - Number(other)).map(([, row]) => row) : list

const shape = shapeOf<Partial<ContributionPage>>()

/** Reads a page of rows from any form of the reply. */
export function readPage(reply: Record<string, unknown>): ListPage<ContributionDetailRow> {
  const payload = parseRecord(reply.redirect ?? reply.data ?? reply.result) ?? {}
  const page = !('list' in payload) && isRecord(payload.data) ? payload.data : payload
  const { list: rows = [], pagesize, total = -1 } = shape.take({ ...page, list: rowsIn(page.list) })
  if (total >= 0)
    return { rows, total }
  // A full page need not have another one after it, so the list finds out.
  return { rows, more: rows.length < (pagesize || PAGE_SIZE) ? false : undefined }
}

const useDetailList = (tab: DetailTab) => usePagedList({
  async fetch(page: number) {
    const reply = await core.get<Record<string, unknown>>('rewardad/getDetailList', { type: types[tab], page, pagesize: PAGE_SIZE })
    if (isRefused(reply)) {
      core.report(reply, page === 1)
      return
    }
    return readPage(reply)
  },
  key: row => row.id,
})

/** The lists of personal and of team points. Each one loads when it is first shown. */
export function useDetails() {
  const currentTab = ref<DetailTab>('personal')
  const lists = { personal: useDetailList('personal'), team: useDetailList('team') }
  let isOpened = false

  onLoad(({ tab }) => currentTab.value = tab === 'team' ? 'team' : 'personal')
  // Points may have been unlocked or settled meanwhile.
  onShow(() => {
    if (isOpened)
      void lists[currentTab.value].refresh()
    isOpened = true
  })

  return { currentTab, lists }
}
