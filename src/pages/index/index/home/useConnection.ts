import { computed, onScopeDispose, watch } from 'vue'
import { core } from '@/core'
import { qamsocket } from '@/qamsocket'
import { isOffline, socketLost } from '@/utils/connection'
import { pause } from '@/utils/pause'

/** ms between two attempts to reconnect, which grow to the maximum */
const MIN_PAUSE = 5000
const MAX_PAUSE = 60_000
/** ms for the server's answer, and until the next attempt may follow meanwhile */
const PING_TIMEOUT = 20_000
const PATIENCE = 4000
/** ms in which a line that works answers */
const QUICK = 1000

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

  function scheduleAttempt(delay: number) {
    timer = setTimeout(async () => {
      const thisAttempt = timer
      const tried = await reconnect().catch(() => false)
      // If the server answers but accepts no socket, wait longer each time, because the member notices each attempt.
      if (thisAttempt === timer)
        scheduleAttempt(tried ? Math.min(delay * 2, MAX_PAUSE) : delay)
    }, delay)
  }

  /** Returns true if the server answers soon and a new socket is being opened. */
  async function reconnect() {
    if (!core.appshowing || !core.networkState)
      return false
    const { Socket } = qamsocket
    const startedAt = Date.now()
    const end = new AbortController()
    const timeout = setTimeout(() => end.abort(), PING_TIMEOUT)
    const opening = core.get<unknown>('sessionping', {}, { quiet: true, allowText: true, isApart: true, signal: end.signal }).finally(() => clearTimeout(timeout)).then(() => {
      // Don't replace a socket that is still connecting, unless it hangs: on a slow network none would ever succeed.
      const hangs = qamsocket.Socket === Socket && Date.now() - startedAt < QUICK
      return (!qamsocket.Socket || hangs) && core.inituser()
    })
    // Without reception, the request hangs for long after that is back: the next one doesn't wait for it.
    return Promise.race([opening, pause(PATIENCE).then(() => false)])
  }

  return { isnetwork, disconnect }
}
