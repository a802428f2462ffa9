import { onScopeDispose, ref, type Ref } from 'vue'
import { core } from '@/core'
import { CallFailed } from '@/core/calls'
import { storage } from '@/platform/storage'
import type { DialogRow } from './types'
import type { Rows } from './useRows'

/** set while the server wants the member to complete the registration first */
const registrationKey = 'register_force_guard'

export const isRegistering = () => Boolean(storage.get(registrationKey))

interface DialogsReply {
  dialogs?: DialogRow[]
  /** a page to complete first */
  redirect?: string
}

interface FetchOptions {
  inited: Readonly<Ref<boolean>>
  show: (rows: DialogRow[]) => void
  /** after each fetch; `fresh` when its rows are shown now */
  settled: (fresh: boolean) => void
}

/** The server's list, asked for once at a time. */
export function useRowsFetch(list: Rows, { inited, show, settled }: FetchOptions) {
  const loading = ref(false)
  const loaded = ref(false)
  const failed = ref(false)
  /** when the shown rows arrived, in milliseconds */
  let fetchedAt = 0
  /** replies to an earlier question than this are late */
  let question = 0

  /** False when the reply brought no rows: the member has been told, or taken to where it leads. */
  function take(reply: DialogsReply): boolean {
    if (core.isServerReply(reply)) {
      core.report(reply)
      core.logout()
      return false
    }
    if (reply.redirect) {
      storage.set(registrationKey, 1)
      core.navito(reply.redirect, { forceRegister: 1 }, 2)
      return false
    }
    storage.remove(registrationKey)
    show(reply.dialogs ?? [])
    return true
  }

  /** False when nothing was asked. `tell` the member of a failure. */
  async function fetch(force = false, tell = false): Promise<boolean> {
    if (!inited.value || loading.value)
      return false
    const mine = ++question
    let fresh = false
    loading.value = true
    list.hold()
    try {
      const reply = await core.get<DialogsReply>('appmaindialogs', { refresh: 1, force: Number(force) }, { quiet: !tell })
      if (mine !== question)
        return true
      fresh = take(reply)
      failed.value = false
    }
    catch (error) {
      if (!(error instanceof CallFailed))
        throw error
      failed.value = mine === question
    }
    finally {
      if (mine === question) {
        loading.value = false
        loaded.value ||= fresh
        fetchedAt = fresh ? Date.now() : fetchedAt
        list.release(fresh)
        settled(fresh)
      }
    }
    return true
  }

  // What is under way was asked for the member who has left.
  onScopeDispose(() => question++)

  return { loading, loaded, failed, fetch, age: () => Date.now() - fetchedAt }
}
