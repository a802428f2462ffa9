import { useEvent } from '@/platform/events'

/* Both in milliseconds. */
const FIRST_RETRY_DELAY = 1000
export const MAX_RETRY_DELAY = 16_000

/** Exponential backoff, in milliseconds. */
export const retryDelay = (failures: number) => Math.min(FIRST_RETRY_DELAY * 2 ** (failures - 1), MAX_RETRY_DELAY)

/** Calls the function whenever the network or the socket is connected again. */
export function onReconnect(retry: () => void) {
  useEvent('QamSocketConnect', retry)
  useEvent('NetworkStatusChange', ({ isConnected }) => {
    if (isConnected)
      retry()
  })
}
