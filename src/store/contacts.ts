import { defineStore } from 'pinia'
import { computed, ref, shallowRef } from 'vue'
import { CallFailed } from '@/core/callFailed'
import { ask as askServer } from '@/core/requests'
import { state } from '@/core/state'
import { groupExpanded } from '@/shared/contactsCompact'
import { syncForAccount } from './accountSync'
import type { ContactsSyncReply } from './contacts/contacts.dto'
import { dropSnapshot, readSnapshot, writeSnapshot } from './contacts/snapshot'
import { applyContactsSync, emptyContacts, syncParams } from './contacts/syncState'
import '.'

/** The friends of the current member: one list for the whole app, replaced as a whole. */
export const useContactsStore = defineStore('friends', () => {
  const copy = shallowRef(emptyContacts())
  const rows = computed(() => copy.value.rows)
  const groups = computed(() => groupExpanded(rows.value))
  const total = computed(() => copy.value.total)
  const truncated = computed(() => copy.value.truncated === true)
  /** the list has been loaded, though it may be outdated */
  const known = ref(false)
  /** nothing is stored on the phone, so other data may be shown until the list is loaded */
  const missing = ref(false)

  const { failed, isCurrent, refresh, invalidate } = syncForAccount({
    clear() {
      copy.value = emptyContacts()
      known.value = missing.value = false
    },

    restore(uid) {
      if (known.value)
        return
      const stored = readSnapshot(uid)
      copy.value = stored ?? copy.value
      known.value = Boolean(stored)
      missing.value = !stored
    },

    async ask() {
      const reply = await sync()
      const applied = reply && applyContactsSync(copy.value, reply)
      return applied && (() => take(applied))
    },

    /** The rows stay until the whole list has been loaded again. */
    markOutdated() {
      copy.value = { ...copy.value, ver: 0, digest: '', snapAt: 0 }
      dropSnapshot(state.userinfo.uid)
    },
  })

  async function sync(): Promise<ContactsSyncReply | undefined> {
    try {
      return await askServer<ContactsSyncReply>('friend/contacts_sync', syncParams(copy.value), { quiet: true, stay: true })
    }
    catch (error) {
      if (!(error instanceof CallFailed))
        throw error
    }
    return undefined
  }

  function take(applied: typeof copy.value) {
    const hasChanged = applied.rows !== copy.value.rows
    copy.value = applied
    known.value = true
    missing.value = false
    if (hasChanged)
      writeSnapshot(state.userinfo.uid, applied)
  }

  return { groups, total, truncated, known, missing, failed, isCurrent, refresh, invalidate }
})
