import { onScopeDispose, watch } from 'vue'

/** Prefetches a video into the browser's cache, so that it starts at once. */
export function usePrefetch(address: () => string | undefined) {
  let link: HTMLLinkElement | undefined

  const stop = () => link?.remove()

  watch(address, (href) => {
    stop()
    if (!href)
      return
    link = document.createElement('link')
    Object.assign(link, { rel: 'prefetch', as: 'video', href })
    document.head.append(link)
  })
  onScopeDispose(stop)
}
