import { computed, onScopeDispose, watch } from 'vue'
import { core } from '@/core'
import { qamsocket } from '@/qamsocket'
import { isCutOff, socketLost } from '@/utils/connection'

const shortestPause = 5000
const longestPause = 60_000

/** Whether the member is cut off. The socket gives up after some tries; this page goes on looking for the server. */
export function useConnection() {
  const isnetwork = computed(() => core.networkState)
  const disconnect = computed(isCutOff)
  let timer: ReturnType<typeof setTimeout> | undefined

  function rest() {
    clearTimeout(timer)
    timer = undefined
  }

  watch(socketLost, lost => lost ? look(shortestPause) : rest(), { immediate: true })
  onScopeDispose(rest)

  function look(pause: number) {
    timer = setTimeout(async () => {
      const turn = timer
      const tried = await reconnect().catch(() => false)
      // A server that answers but takes no socket is left in peace for longer each time: the member hears of every try.
      if (turn === timer)
        look(tried ? Math.min(pause * 2, longestPause) : pause)
    }, pause)
  }

  /** True when the server is there and a new socket is on its way. */
  async function reconnect() {
    if (!core.appshowing || !core.networkState)
      return false
    await core.get('sessionping', {}, { quiet: true })
    // A socket that is still opening on a slow line would never get through if it were replaced.
    return !qamsocket.Socket && core.inituser()
  }

  return { isnetwork, disconnect }
}
