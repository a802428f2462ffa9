const shown = new Set<() => void>()
const hidden = new Set<() => void>()

export const isAppVisible = (): boolean => document.visibilityState !== 'hidden'

function subscribe(handlers: Set<() => void>, fn: () => void) {
  const handler = () => fn()
  handlers.add(handler)
  return () => { handlers.delete(handler) }
}

/** Called when the app comes to the foreground, but not at the start. Returns the function that unsubscribes. */
export const onAppShow = (fn: () => void): () => void => subscribe(shown, fn)
export const onAppHide = (fn: () => void): () => void => subscribe(hidden, fn)

document.addEventListener('visibilitychange', () => {
  for (const handler of [...isAppVisible() ? shown : hidden]) {
    try {
      handler()
    }
    catch (error) {
      console.error('A listener of the app’s visibility failed:', error)
    }
  }
})
