import { ref } from 'vue'
import { core } from '@/core'
import type { DialogRow } from '@/shared/chat'
import { bringsData } from '@/utils/signIn/forcedStep'
import { useRetriedLoad } from '../useRetriedLoad'
import type { DialogsReply } from './conversations.dto'
import type { Rows } from './useRows'

interface How {
  force: boolean
  /** the member of a failure */
  tell: boolean
}

/** The server's list. `show` puts its rows into ours. */
export function useRowsFetch(list: Rows, show: (rows: DialogRow[]) => void) {
  const loaded = ref(false)
  /** when the shown rows arrived, in milliseconds */
  let fetchedAt = 0

  const { loading, failed, load: fetch } = useRetriedLoad<How>(async (signal, { force = true, tell = false }) => {
    // A retry that the member asks for shows that it runs; the others don't flicker.
    failed.value &&= !tell
    list.hold()
    try {
      take(await core.get<DialogsReply>('appmaindialogs', { refresh: 1, force: Number(force) }, { quiet: !tell, signal }))
    }
    finally {
      list.release()
    }
  })

  function take(reply: DialogsReply) {
    if (!bringsData(reply))
      return
    loaded.value = true
    fetchedAt = Date.now()
    show(reply.dialogs ?? [])
  }

  return { loading, loaded, failed, fetch, age: () => Date.now() - fetchedAt }
}
