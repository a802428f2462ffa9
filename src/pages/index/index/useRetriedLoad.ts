import { onScopeDispose, ref } from 'vue'
import { CallFailed } from '@/core/callFailed'
import { useDelay } from '@/composables/useDelay'

const retryDelay = 5000

/** For what a page can't do without: asked for once at a time, and again until an answer comes. `signal` ends with the page. */
export function useRetriedLoad<How extends object>(ask: (signal: AbortSignal, how: Partial<How>) => Promise<void>) {
  const loading = ref(false)
  const failed = ref(false)
  const retry = useDelay(load, retryDelay)
  const closed = new AbortController()
  onScopeDispose(() => closed.abort())

  async function load(how: Partial<How> = {}): Promise<void> {
    if (loading.value)
      return
    retry.cancel()
    loading.value = true
    try {
      await ask(closed.signal, how)
      failed.value = false
    }
    catch (error) {
      if (!(error instanceof CallFailed))
        throw error
      failed.value = true
      if (!closed.signal.aborted)
        retry.restart()
    }
    finally {
      loading.value = false
    }
  }

  return { loading, failed, load }
}
