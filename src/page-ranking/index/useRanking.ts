import { shallowRef } from 'vue'
import { useOwnPosition } from '@/composables/useOwnPosition'
import { usePagedList } from '@/composables/usePagedList'
import { core } from '@/core'
import { onLoad, usePage } from '@/platform/pages'
import type { RankedMember, RankingReply } from './ranking.dto'

const ONE_PAGE = 1
const BY_DISTANCE = 2

/** A list of members. The server decides its title and its order. */
export function useRanking() {
  const { page: { query }, setTitle } = usePage()
  const rid = Number.parseInt(query.id ?? '') || 0
  const ranking = shallowRef<Omit<RankingReply, 'members'>>({ title: '用户列表', ranking: { id: 0, type: ONE_PAGE } })
  const { place, locating, send } = useOwnPosition()
  /** The position was requested. That happens once, unless the member asks again. */
  let hasLocated = false

  const list = usePagedList<RankedMember>({
    async fetch(page) {
      if (!query.id)
        return
      const reply = await core.ask<RankingReply>('ranking', { id: rid, page }, { stay: page > 1 })
      if (!reply)
        return
      const { members, ...about } = reply
      if (page === 1) {
        ranking.value = about
        setTitle(about.title)
        if (about.ranking.type === BY_DISTANCE && !hasLocated)
          void locate()
      }
      return { rows: members, ...about.ranking.type === ONE_PAGE && { more: false } }
    },
    key: ({ url }) => url,
  })

  /** Sends the member's position to the server, then reloads the list, which the server sorts by it. */
  async function locate() {
    hasLocated = true
    const reply = await send()
    if (core.isSuccess(reply))
      await list.refresh()
    else if (reply) {
      hasLocated = false
      core.report(reply)
    }
  }

  onLoad(() => {
    if (query.id)
      return
    core.toast('找不到该页面')
    core.back()
  })

  return { ranking, list, place, locating, locate, isByDistance: () => ranking.value.ranking.type === BY_DISTANCE }
}
