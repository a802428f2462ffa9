/*
 * Loads the member's groups as a list with a single page, together with the page title. Opening
 * the page fetches twice: first from the cached reply, if there is one, then from the server. Both
 * go through the same clean-up, so duplicates are gone before rows are shown or cached.
 */
import { ref } from 'vue'
import { usePagedList } from '@/composables/usePagedList'
import { core } from '@/core'
import { siteText } from '@/core/siteTexts'
import { groupsKey } from '@/core/storageKeys'
import { onLoad, onShow, usePage } from '@/platform/pages'
import { isRecord } from '@/shared/values'
import type { GroupListItem, MyGroupsReply } from './ownGroups.dto'
import { uniqueGroupsById } from './uniqueGroups'

/**
 * A reply that isn't an object gives an empty list under the default title.
 */
function normalizeGroupListResponse(reply: unknown): MyGroupsReply {
  const { title, groups } = isRecord(reply) ? reply : {}
  return { title: String(title || siteText('text_groupname')), groups: uniqueGroupsById(groups as GroupListItem[]) }
}

/** Shows the cached groups at once, then those from the server. */
export function useMyGroups() {
  const page = usePage()
  const title = ref(siteText('text_groupname'))
  const cacheName = groupsKey(core.userinfo.uid)
  let stored: MyGroupsReply | undefined
  let isPulled = false

  const list = usePagedList({
    async fetch() {
      // The cached copy serves one fetch only. Without clearing it here, the second refresh in
      // `onLoad` would show the cache again instead of asking the server.
      const copy = stored
      stored = undefined
      const reload = isPulled ? 1 : undefined
      // Cleared before the request, so a failed pull doesn't make the next refresh bypass the
      // server's cache too.
      isPulled = false
      const reply = copy ?? await core.ask<MyGroupsReply>('group/mine', { reload }, { quiet: !reload && list.rows.value.length > 0 })
      if (!reply)
        return
      const { groups, ...rest } = normalizeGroupListResponse(reply)
      if (!copy)
        void core.cacheset(cacheName, { ...rest, groups })
      title.value = rest.title
      page.setTitle(rest.title)
      return { rows: groups, more: false }
    },
    key: group => group.id,
  })

  onLoad(async () => {
    stored = await core.cacheread<MyGroupsReply>(cacheName)
    if (stored)
      await list.refresh()
    await list.refresh()
  })
  // The member may have created or left a group on another page.
  onShow(() => list.finished.value && void list.refresh())

  /** Pull-to-refresh also asks the server to bypass its own cache. */
  function refresh() {
    isPulled = true
    return list.refresh()
  }

  return { title, list: { ...list, refresh } }
}
