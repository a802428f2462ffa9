import { watch, type Ref, type ShallowRef } from 'vue'
import { useDelay } from '@/composables/useDelay'
import { core } from '@/core'
import type { DialogRow } from '@/shared/chat'
import type { HomeRecord } from './conversations.dto'
import { buildSnapshot, readSnapshot, storeSnapshot } from './snapshot'

/** ms; one write for a burst of messages */
const SAVE_DELAY = 1000

/**
 * The snapshot of the list and the main data on the phone. `complete`: the rows come from the server, so they may
 * replace the stored ones.
 */
export function useSnapshot<T extends HomeRecord>(data: Ref<T>, rows: ShallowRef<DialogRow[]>, complete: Readonly<Ref<boolean>>) {
  const { ensure, cancel } = useDelay(save, SAVE_DELAY)

  function save() {
    cancel()
    const { uid } = core.userinfo
    if (uid)
      void storeSnapshot(uid, buildSnapshot(data.value, rows.value))
  }

  /** Saves at once, before the page is hidden or closed. */
  function flush() {
    if (complete.value)
      save()
  }

  watch([rows, data], () => {
    if (complete.value)
      ensure()
  })

  return { read: () => readSnapshot<T>(core.userinfo.uid), save, flush }
}
