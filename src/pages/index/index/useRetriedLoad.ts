import { onScopeDispose, ref } from 'vue'
import { useBusy } from '@/composables/useBusy'
import { useDelay } from '@/composables/useDelay'
import { CallFailed } from '@/core/callFailed'

/** ms */
const RETRY_DELAY = 5000

/**
 * For data that a page can't do without: allows one request at a time, and retries until one succeeds. `signal` is
 * aborted when the page closes.
 */
export function useRetriedLoad<Options extends object>(ask: (signal: AbortSignal, options: Partial<Options>) => Promise<void>) {
  const { busy: loading, runExclusive } = useBusy()
  const failed = ref(false)
  const retry = useDelay(() => load(), RETRY_DELAY)
  const closed = new AbortController()
  onScopeDispose(() => closed.abort())

  const load = (options: Partial<Options> = {}) => runExclusive(async () => {
    retry.cancel()
    try {
      await ask(closed.signal, options)
      failed.value = false
    }
    catch (error) {
      if (!(error instanceof CallFailed))
        throw error
      failed.value = true
      if (!closed.signal.aborted)
        retry.restart()
    }
  })

  return { loading, failed, load }
}
