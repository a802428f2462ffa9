import { watch, type Ref, type ShallowRef } from 'vue'
import { core } from '@/core'
import type { DialogRow } from '@/shared/chat'
import { buildSnapshot, readSnapshot, storeSnapshot } from './snapshot'
import { useDelay } from '@/composables/useDelay'
import type { HomeRecord } from './conversations.dto'

/** A burst of messages is written once. */
const saveDelay = 1000

/** The phone's copy of the list and the main data. `complete`: the rows are the server's, so that they may replace it. */
export function useSnapshot<T extends HomeRecord>(data: Ref<T>, rows: ShallowRef<DialogRow[]>, complete: Readonly<Ref<boolean>>) {
  const { ensure, cancel } = useDelay(save, saveDelay)

  function save() {
    cancel()
    const { uid } = core.userinfo
    if (uid)
      void storeSnapshot(uid, buildSnapshot(data.value, rows.value))
  }

  /** Before the page is left: nothing waits for its second. */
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
