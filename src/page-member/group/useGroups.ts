import { ref } from 'vue'
import { core } from '@/core'
import { onShow, usePage } from '@/platform/pages'
import { usePagedList } from '@/composables/usePagedList'
import type { MemberGroups } from './memberGroups.dto'

/** The server gives them all at once. */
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

  // A group may have been founded or left on a page above.
  onShow(list.refresh)
  return { title, list }
}
