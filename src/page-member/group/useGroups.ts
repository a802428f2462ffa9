import { ref } from 'vue'
import { usePagedList } from '@/composables/usePagedList'
import { core } from '@/core'
import { onShow, usePage } from '@/platform/pages'
import type { MemberGroups } from './memberGroups.dto'

/** The member's groups. The server sends them all at once. */
export function useGroups() {
  const page = usePage()
  const title = ref('我的群组')

  const list = usePagedList({
    async fetch() {
      const reply = await core.ask<MemberGroups>('member/group')
      if (!reply)
        return
      title.value = reply.title
      page.setTitle(reply.title)
      return { rows: reply.groups, more: false }
    },
    key: group => group.id,
  })

  // The member may have created or left a group on another page.
  onShow(list.refresh)
  return { title, list }
}
