import { computed, onScopeDispose, ref, watch } from 'vue'
import { core } from '@/core'
import { useEvent } from '@/platform/events'
import { qamsocket } from '@/qamsocket'

/** A connection that comes back sooner isn't worth a word. */
const patience = 3000
const probeInterval = 5000

/** Whether the member is cut off. The socket gives up after some tries; this page goes on looking for the server. */
export function useConnection() {
  const isnetwork = ref(core.networkState)
  const lost = ref(false)
  const disconnect = computed(() => lost.value || !isnetwork.value)
  let waiting: ReturnType<typeof setTimeout> | undefined
  let probing: ReturnType<typeof setInterval> | undefined

  function rest() {
    clearTimeout(waiting)
    clearInterval(probing)
    waiting = undefined
  }

  useEvent('NetworkStatusChange', ({ isConnected }) => isnetwork.value = isConnected)
  useEvent('QamSocketDisconnect', () => {
    waiting ??= setTimeout(() => lost.value = true, patience)
  })
  useEvent('QamSocketConnect', () => {
    rest()
    lost.value = false
  })
  watch(lost, () => {
    if (lost.value)
      probing = setInterval(() => probe().catch(() => {}), probeInterval)
  })
  onScopeDispose(rest)

  async function probe() {
    if (!core.appshowing || !isnetwork.value)
      return
    await core.get('sessionping', {}, { quiet: true })
    if (lost.value && !qamsocket.Connected)
      core.inituser()
  }

  return { isnetwork, disconnect }
}
