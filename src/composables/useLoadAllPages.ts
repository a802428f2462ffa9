import { watchEffect } from 'vue'
import { useDelay } from './useDelay'
import type { PagedRows } from './usePagedList'

/**
 * Loads all pages of a list one after the other, with a pause in ms, while `wanted` is true. After a failure it waits
 * until the member retries.
 */
export function useLoadAllPages<Row>({ rows, loading, failed, finished, loadMore }: PagedRows<Row>, { pause, wanted }: { pause: number, wanted: () => boolean }) {
  const next = useDelay(() => {
    if (wanted())
      void loadMore()
  }, pause)

  watchEffect(() => {
    next.cancel()
    if (wanted() && rows.value.length && !loading.value && !failed.value && !finished.value)
      next.restart()
  })
}
