import { ref } from 'vue'
import { state } from '@/core/state'
import { onAccountChange } from './accountChange'

interface Steps {
  /** Another member has signed in, or nobody is left. */
  clear: () => void
  /** Takes what the phone holds, where nothing is shown yet. */
  restore: (uid: number) => void
  /** Asks the server. Gives what takes the answer in, or nothing when there was none of use. */
  ask: () => Promise<(() => void) | undefined>
  /** What is there may be wrong, so the next question must not rely on it. */
  distrust?: () => void
}

/** For stores with a copy of something that a member has on the server: who asks, when, and for whom. */
export function syncForAccount({ clear, restore, ask, distrust }: Steps) {
  /** what is asked for one member never reaches the next one's copy */
  let account = { uid: state.userinfo.uid }
  let running: Promise<void> | undefined
  const failed = ref(false)
  /** nothing has changed since the copy came */
  const isCurrent = ref(false)

  onAccountChange((uid) => {
    if (uid === account.uid)
      return
    account = { uid }
    running = undefined
    failed.value = isCurrent.value = false
    clear()
  })

  /** Shows what the phone holds, then what the server has. Who asks while a request runs gets its answer. */
  function refresh(): Promise<void> {
    const mine = account
    if (!mine.uid)
      return Promise.resolve()
    if (!running) {
      restore(mine.uid)
      running = sync(mine).finally(() => {
        if (mine === account)
          running = undefined
      })
    }
    return running
  }

  async function sync(mine: typeof account): Promise<void> {
    // A change that is told from now on isn't in the answer.
    isCurrent.value = true
    const take = await ask()
    if (mine !== account)
      return
    failed.value = !take
    take?.()
    if (!isCurrent.value) {
      distrust?.()
      return sync(mine)
    }
    isCurrent.value = Boolean(take)
  }

  function invalidate() {
    isCurrent.value = false
    distrust?.()
  }

  return { failed, isCurrent, refresh, invalidate }
}
