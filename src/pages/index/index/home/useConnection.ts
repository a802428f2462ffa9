import { computed, onScopeDispose, watch } from 'vue'
import { core } from '@/core'
import { qamsocket } from '@/qamsocket'
import { isOffline, socketLost } from '@/utils/connection'

/** ms between two attempts to reconnect, which grow to the maximum */
const MIN_PAUSE = 5000
const MAX_PAUSE = 60_000

/** The state of the connection. The socket stops reconnecting after some attempts; this page continues. */
export function useConnection() {
  const isnetwork = computed(() => core.networkState)
  const disconnect = computed(isOffline)
  let timer: ReturnType<typeof setTimeout> | undefined

  function stop() {
    clearTimeout(timer)
    timer = undefined
  }

  watch(socketLost, lost => lost ? scheduleAttempt(MIN_PAUSE) : stop(), { immediate: true })
  onScopeDispose(stop)

  function scheduleAttempt(pause: number) {
    timer = setTimeout(async () => {
      const thisAttempt = timer
      const tried = await reconnect().catch(() => false)
      // If the server answers but accepts no socket, wait longer each time, because the member notices each attempt.
      if (thisAttempt === timer)
        scheduleAttempt(tried ? Math.min(pause * 2, MAX_PAUSE) : pause)
    }, pause)
  }

  /** Returns true if the server answers and a new socket is being opened. */
  async function reconnect() {
    if (!core.appshowing || !core.networkState)
      return false
    await core.get('sessionping', {}, { quiet: true, allowText: true })
    // Don't replace a socket that is still connecting: on a slow network none would ever succeed.
    return !qamsocket.Socket && core.inituser()
  }

  return { isnetwork, disconnect }
}
