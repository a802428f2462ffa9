import { defineStore } from 'pinia'
import { computed, ref, shallowRef } from 'vue'
import { CallFailed } from '@/core/callFailed'
import { get } from '@/core/calls'
import { groupExpanded } from '@/core/contactsCompact'
import { isServerReply, report } from '@/core/replies'
import { state } from '@/core/state'
import { onAccountChange } from './accountChange'
import { applyContactsSync, type ContactsSyncReply, emptyCopy, syncQuestion } from './contacts/copy'
import { dropSnapshot, readSnapshot, writeSnapshot } from './contacts/snapshot'
import '.'

/** The friends of the member who is signed in: one list for the whole app, replaced as a whole. */
export const useContactsStore = defineStore('contacts', () => {
  /** what is asked for one member never reaches the next one's list */
  let account = { uid: state.userinfo.uid }
  const copy = shallowRef(emptyCopy())
  const rows = computed(() => copy.value.rows)
  const groups = computed(() => groupExpanded(rows.value))
  const total = computed(() => copy.value.total)
  const truncated = computed(() => copy.value.truncated === true)
  /** the server's list is here, though perhaps not of today */
  const known = ref(false)
  /** the phone has no list, so others may stand in until the server's comes */
  const missing = ref(false)
  const failed = ref(false)
  /** nothing has changed since the list came */
  const isCurrent = ref(false)
  let running: Promise<void> | undefined

  function reset(uid: number) {
    account = { uid }
    copy.value = emptyCopy()
    known.value = missing.value = failed.value = isCurrent.value = false
    running = undefined
  }
  onAccountChange(uid => uid !== account.uid && reset(uid))

  /** Shows what the phone holds, then what the server has. Who asks while a request runs gets its answer. */
  function refresh(): Promise<void> {
    if (!account.uid)
      return Promise.resolve()
    const mine = account
    running ??= restore(mine).then(() => sync(mine)).finally(() => {
      if (mine === account)
        running = undefined
    })
    return running
  }

  async function restore(mine: typeof account) {
    if (known.value)
      return
    const stored = await readSnapshot(mine.uid)
    if (mine !== account)
      return
    copy.value = stored ?? copy.value
    known.value = Boolean(stored)
    missing.value = !stored
  }

  async function sync(mine: typeof account): Promise<void> {
    if (mine !== account)
      return
    // A change that is told from now on isn't in the answer.
    isCurrent.value = true
    const reply = await ask()
    if (mine !== account)
      return
    const applied = reply && applyContactsSync(copy.value, reply)
    failed.value = !applied
    if (applied)
      take(applied)
    if (!isCurrent.value) {
      invalidate()
      return sync(mine)
    }
    isCurrent.value = Boolean(applied)
  }

  async function ask(): Promise<ContactsSyncReply | undefined> {
    try {
      const reply = await get<ContactsSyncReply>('friend/contacts_sync', syncQuestion(copy.value), { quiet: true })
      if (!isServerReply(reply))
        return reply
      report(reply, true)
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
      writeSnapshot(account.uid, applied)
  }

  /** A friendship has changed: the rows stay until the whole list has come anew. */
  function invalidate() {
    isCurrent.value = false
    copy.value = { ...copy.value, ver: 0, digest: '', snapAt: 0 }
    dropSnapshot(account.uid)
  }

  return { groups, total, truncated, known, missing, failed, isCurrent, refresh, invalidate }
})
