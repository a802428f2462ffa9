import { onScopeDispose, ref } from 'vue'
import { isOnline, onNetworkChange } from '@/platform/device'
import { useEvent } from '@/platform/events'

/** A reconnection that succeeds at once is not worth a word. */
const patience = 4000

/** Whether messages of others can't arrive right now. */
export function useConnection() {
  const disconnected = ref(!isOnline())
  let timer: ReturnType<typeof setTimeout> | undefined

  function settle(lost: boolean) {
    clearTimeout(timer)
    timer = undefined
    disconnected.value = lost
  }

  useEvent('QamSocketConnect', () => settle(false))
  useEvent('QamSocketDisconnect', ({ code }) => {
    if (code !== 1000)
      timer ??= setTimeout(settle, patience, true)
  })
  onScopeDispose(onNetworkChange(({ isConnected }) => settle(!isConnected)))
  onScopeDispose(() => clearTimeout(timer))

  return { disconnected }
}
