function onWindowEvent(name: string, handle: (detail: unknown) => void) {
  window.addEventListener(name, event => handle((event as CustomEvent<unknown>).detail))
}

/** A tapped push message: from the service worker that shows it, or from a native shell as the window event "orvane:push". */
export function onPushClick(handle: (payload: unknown) => void): void {
  navigator.serviceWorker?.addEventListener('message', (event: MessageEvent<{ type?: string, payload?: unknown } | undefined>) => {
    if (event.data?.type === 'push-click')
      handle(event.data.payload)
  })
  onWindowEvent('orvane:push', handle)
}

/** A text that another app shares into this one: the native shell's window event "orvane:share". */
export function onShareText(handle: (text: string) => void): void {
  onWindowEvent('orvane:share', text => typeof text === 'string' && handle(text))
}
