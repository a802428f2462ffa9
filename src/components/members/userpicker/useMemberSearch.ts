import { computed, ref, shallowRef, watch } from 'vue'
import { core } from '@/core'
import type { GroupMember } from '@/core/groups/groups.dto'

interface SearchReply { members?: GroupMember[] }

/** By nickname: in the whole group through the server, or among the given members while the member types. */
export function useMemberSearch(users: () => GroupMember[], gid: () => number) {
  const keyword = ref('')
  /** what the server found, nothing while no search is shown */
  const found = shallowRef<GroupMember[]>()
  const searching = ref(false)
  let question = 0

  const text = computed(() => keyword.value.trim())
  const isSearching = computed(() => Boolean(text.value && found.value))
  const rows = computed(() => {
    if (isSearching.value)
      return found.value!
    return text.value && !gid() ? users().filter(({ nickname }) => nickname.includes(text.value)) : users()
  })

  async function search() {
    const mine = ++question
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
      if (mine === question) {
        found.value = members
        searching.value = false
      }
    }
  }

  watch(text, text => text || search())
  // What was done to somebody shows among the found ones too.
  watch(users, () => isSearching.value && search())

  return { keyword, rows, searching, isSearching, search }
}
