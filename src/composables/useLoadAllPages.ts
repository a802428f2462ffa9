import { watchEffect } from 'vue'
import type { PagedRows } from './usePagedList'
import { useDelay } from './useDelay'

/** Asks for one page after the other, with a pause between, as long as they are wanted. A failure waits for somebody to try again. */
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
