import { on } from '@/platform/events'
import { isOffline } from '@/utils/connection'

/** The failed attempts to reach the server with one message or file. */
export interface Attempts {
  failures: number
  /** since when attempts have failed although the phone has a connection; milliseconds */
  failingSince?: number
}

/* All in milliseconds. */

/**
 * For so long a message is retried while the phone has a connection. It blocks the later ones of its conversation
 * meanwhile.
 */
const MAX_RETRY_TIME = 30_000
const FIRST_RETRY_DELAY = 1000
const MAX_RETRY_DELAY = 16_000

/** Exponential backoff, in milliseconds. */
export const retryDelay = ({ failures }: Attempts) => Math.min(FIRST_RETRY_DELAY * 2 ** (failures - 1), MAX_RETRY_DELAY)

/** Counts a failed attempt and tells whether to retry. Without a connection the retries never end. */
export function shouldRetry(attempts: Attempts): boolean {
  attempts.failures++
  attempts.failingSince = isOffline() ? undefined : attempts.failingSince ?? Date.now()
  return !attempts.failingSince || Date.now() - attempts.failingSince < MAX_RETRY_TIME
}

/** Calls the function whenever the network or the socket is connected again. */
export function onReconnect(retry: () => void) {
  on('QamSocketConnect', retry)
  on('NetworkStatusChange', ({ isConnected }) => {
    if (isConnected)
      retry()
  })
}
