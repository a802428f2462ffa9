import { onScopeDispose, watch } from 'vue'
import { useEvent } from '@/platform/events'

/** Prefetches a video into the browser's cache, so that it starts at once. */
export function usePrefetch(address: () => string | undefined) {
  let link: HTMLLinkElement | undefined

  const stop = () => link?.remove()

  function prefetch(href = address()) {
    stop()
    if (!href)
      return
    link = document.createElement('link')
    Object.assign(link, { rel: 'prefetch', as: 'video', href })
    document.head.append(link)
  }

  watch(address, prefetch)
  // The first request may hang on a dead connection, and the browser would let the video wait for it.
  useEvent('ConnectionsRenewed', () => prefetch())
  onScopeDispose(stop)
}
