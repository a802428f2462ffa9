/** Keeps the screen from going dark, until the returned function is called. */
export function keepAwake(): () => void {
  let lock: WakeLockSentinel | undefined
  let released = false

  async function hold() {
    if (document.hidden || released)
      return
    try {
      const next = await navigator.wakeLock.request('screen')
      if (released)
        next.release()
      else
        lock = next
    }
    catch {
      // An empty battery refuses, and old browsers can't.
    }
  }

  // The browser lets go whenever the app is out of sight.
  document.addEventListener('visibilitychange', hold)
  hold()
  return () => {
    released = true
    document.removeEventListener('visibilitychange', hold)
    lock?.release().catch(() => {})
  }
}
