import { ref } from 'vue'
import { state } from '@/core/state'
import { onAccountChange } from './accountChange'

interface Steps {
  /** Called when another member has signed in, or the member has signed out. */
  clear: () => void
  /** Shows the data stored on the phone, unless something is shown already. */
  restore: (uid: number) => void
  /** Requests the data. Gives the function that applies the reply, or undefined without a usable one. */
  ask: () => Promise<(() => void) | undefined>
  /** The current data may be outdated: the next request must not rely on it. */
  markOutdated?: () => void
}

/** Keeps a store in sync with data of the signed-in member on the server. */
export function syncForAccount({ clear, restore, ask, markOutdated }: Steps) {
  /** identifies the account of a request, whose reply is ignored after another sign-in */
  let account = { uid: state.userinfo.uid }
  let running: Promise<void> | undefined
  const failed = ref(false)
  /** whether the data is current: no change was reported since it was loaded */
  const isCurrent = ref(false)

  onAccountChange((uid) => {
    if (uid === account.uid)
      return
    account = { uid }
    running = undefined
    failed.value = isCurrent.value = false
    clear()
  })

  /** Shows the stored data, then loads it from the server. Concurrent calls share one request. */
  function refresh(): Promise<void> {
    const requestAccount = account
    if (!requestAccount.uid)
      return Promise.resolve()
    if (!running) {
      restore(requestAccount.uid)
      running = sync(requestAccount).finally(() => {
        if (requestAccount === account)
          running = undefined
      })
    }
    return running
  }

  async function sync(requestAccount: typeof account): Promise<void> {
    // A change that is reported from now on isn't in the reply.
    isCurrent.value = true
    const take = await ask()
    if (requestAccount !== account)
      return
    failed.value = !take
    take?.()
    if (!isCurrent.value) {
      markOutdated?.()
      return sync(requestAccount)
    }
    isCurrent.value = Boolean(take)
  }

  function invalidate() {
    isCurrent.value = false
    markOutdated?.()
  }

  return { failed, isCurrent, refresh, invalidate }
}
