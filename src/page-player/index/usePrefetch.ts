import { onScopeDispose, watch } from 'vue'

/** Fetches a video into the browser's cache while there is time for it, so that it starts at once later. */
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
