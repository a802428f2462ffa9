import { computed, ref, shallowRef, watch } from 'vue'
import { useLatestRequest } from '@/composables/useLatestRequest'
import { core } from '@/core'
import type { GroupMember } from '@/core/groups/groups.dto'

interface SearchReply { members?: GroupMember[] }

/** Searches members by nickname: on the server with a group id, otherwise among the given members while typing. */
export function useMemberSearch(users: () => GroupMember[], gid: () => number) {
  const keyword = ref('')
  /** results from the server; undefined while none are shown */
  const found = shallowRef<GroupMember[]>()
  const searching = ref(false)
  const requests = useLatestRequest()

  const text = computed(() => keyword.value.trim())
  const isSearching = computed(() => Boolean(text.value && found.value))
  const rows = computed(() => {
    if (isSearching.value)
      return found.value!
    return text.value && !gid() ? users().filter(({ nickname }) => nickname.includes(text.value)) : users()
  })

  async function search() {
    const isLatest = requests.begin()
    if (!text.value || !gid()) {
      found.value = undefined
      searching.value = false
      return
    }
    searching.value = true
    found.value ??= []
    let members: GroupMember[] | undefined
    try {
      const reply = await core.ask<SearchReply>('group/members', { op: 'search', gid: gid(), keyword: text.value })
      members = reply && (reply.members ?? [])
    }
    finally {
      if (isLatest()) {
        found.value = members
        searching.value = false
      }
    }
  }

  watch(text, text => text || search())
  // Search again after an action, so that the results are up to date.
  watch(users, () => isSearching.value && search())

  return { keyword, rows, searching, isSearching, search }
}
