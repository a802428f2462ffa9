import { ref } from 'vue'
import { core } from '@/core'
import type { DialogRow } from '@/shared/chat'
import { passForcedStep } from '@/utils/signIn/forcedStep'
import { useRetriedLoad } from '../useRetriedLoad'
import type { DialogsReply } from './conversations.dto'
import { findRow } from './rows'
import type { Rows } from './useRows'

interface FetchOptions {
  force: boolean
  /** shows a failure to the member */
  tell: boolean
}

/** Requests the conversation list from the server. `show` is called with its rows. */
export function useRowsFetch(list: Rows, show: (rows: DialogRow[]) => void) {
  const loaded = ref(false)
  /** time in ms at which the shown rows arrived */
  let fetchedAt = 0
  let fetched: DialogRow[] = []

  const { loading, failed, load: fetch } = useRetriedLoad<FetchOptions>(async (signal, { force = true, tell = false }) => {
    // Clear the error only for a retry by the member; automatic retries would make it flicker.
    failed.value &&= !tell
    list.startQueue()
    try {
      take(await core.get<DialogsReply>('appmaindialogs', { refresh: 1, force: Number(force) }, { quiet: !tell, signal }))
    }
    finally {
      list.applyQueue()
    }
  })

  function take(reply: DialogsReply) {
    if (!passForcedStep(reply))
      return
    loaded.value = true
    fetchedAt = Date.now()
    fetched = reply.dialogs ?? []
    show(fetched)
  }

  /** Whether the server has the conversation, as far as the phone knows. */
  const isListed = (key: string) => !loaded.value || findRow(fetched, key) !== undefined

  return { loading, loaded, failed, fetch, fetched: () => fetched, isListed, age: () => Date.now() - fetchedAt }
}
