import { onScopeDispose, ref, type Ref } from 'vue'
import { core } from '@/core'
import { CallFailed } from '@/core/callFailed'
import type { DialogRow } from '@/core/chat'
import { bringsData } from '@/utils/forcedStep'
import type { DialogsReply } from './types'
import { useDelay } from '@/utils/useDelay'
import type { Rows } from './useRows'

const retryDelay = 5000

/** The server's list, asked for once at a time, and again until it answers. `show` puts its rows into ours. */
export function useRowsFetch(list: Rows, inited: Readonly<Ref<boolean>>, show: (rows: DialogRow[]) => void) {
  const loading = ref(false)
  const loaded = ref(false)
  const failed = ref(false)
  /** when the shown rows arrived, in milliseconds */
  let fetchedAt = 0
  const retry = useDelay(() => fetch(true), retryDelay)

  // What is under way was asked for the member who has left.
  const closed = new AbortController()
  onScopeDispose(() => closed.abort())

  /** Does nothing while another fetch is under way. `tell` the member of a failure. */
  async function fetch(force = false, tell = false): Promise<void> {
    if (!inited.value || loading.value)
      return
    retry.cancel()
    loading.value = true
    // A retry that the member asks for shows that it runs; the others don't flicker.
    failed.value &&= !tell
    list.hold()
    try {
      take(await core.get<DialogsReply>('appmaindialogs', { refresh: 1, force: Number(force) }, { quiet: !tell, signal: closed.signal }))
      failed.value = false
    }
    catch (error) {
      if (!(error instanceof CallFailed))
        throw error
      failed.value = true
      if (!closed.signal.aborted)
        retry.restart()
    }
    finally {
      loading.value = false
      list.release()
    }
  }

  function take(reply: DialogsReply) {
    if (!bringsData(reply))
      return
    loaded.value = true
    fetchedAt = Date.now()
    show(reply.dialogs ?? [])
  }

  return { loading, loaded, failed, fetch, age: () => Date.now() - fetchedAt }
}
