import { shallowRef } from 'vue'
import { core } from '@/core'
import { onLoad, usePage } from '@/platform/pages'
import { useOwnPosition } from '@/composables/useOwnPosition'
import { usePagedList } from '@/composables/usePagedList'
import type { RankedMember, RankingReply } from './premiumNetwork.dto'

const ONE_PAGE = 1
const BY_DISTANCE = 2

/** A list of members that the server defines and names. */
export function useRanking() {
  const { page: { query }, setTitle } = usePage()
  const rid = Number.parseInt(query.id ?? '') || 0
  const ranking = shallowRef<Omit<RankingReply, 'members'>>({ title: '用户列表', ranking: { id: 0, type: ONE_PAGE } })
  const { place, locating, send } = useOwnPosition()
  /** The phone has been asked where it is: once, unless the member asks again. */
  let hasAsked = false

  const list = usePagedList<RankedMember & { id: string }>({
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
        if (about.ranking.type === BY_DISTANCE && !hasAsked)
          void locate()
      }
      return {
        rows: members.map((member, index) => ({ ...member, id: member.url || `${page}.${index}` })),
        ...about.ranking.type === ONE_PAGE && { more: false },
      }
    },
    key: ({ id }) => id,
  })

  /** The list goes by where the server last knew the member to be, so it is asked for again. */
  async function locate() {
    hasAsked = true
    const reply = await send()
    if (core.isSuccess(reply))
      await list.refresh()
    else if (reply) {
      hasAsked = false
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
