/** Keeps the screen from going dark, until the returned function is called. */
export function keepAwake(): () => void {
  let lock: WakeLockSentinel | undefined
  let released = false

  async function hold() {
    if (document.hidden || released)
      return
    try {
      // eslint-disable-next-line compat/compat -- its absence is caught
      const next = await navigator.wakeLock.request('screen')
      if (released)
        next.release()
      else
        lock = next
    }
    catch {
      // The request fails with a low battery and in old browsers.
    }
  }

  // The browser releases the lock whenever the app is hidden.
  document.addEventListener('visibilitychange', hold)
  hold()
  return () => {
    released = true
    document.removeEventListener('visibilitychange', hold)
    lock?.release().catch(() => {})
  }
}
