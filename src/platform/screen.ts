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

type PhoneVideo = HTMLVideoElement & { webkitEnterFullscreen?: () => void }
type PhoneOrientation = ScreenOrientation & { lock?: (orientation: string) => Promise<void> }

/** The element fills the whole screen, turned on its side if wished. False where the browser won't. */
export async function enterFullscreen(element: HTMLElement, { landscape = false } = {}): Promise<boolean> {
  try {
    if (element.requestFullscreen) {
      await element.requestFullscreen({ navigationUI: 'hide' })
      if (landscape)
        await (screen.orientation as PhoneOrientation).lock?.('landscape').catch(() => {})
      return true
    }
    // Some phones give the whole screen to a video only.
    const video = (element instanceof HTMLVideoElement ? element : element.querySelector('video')) as PhoneVideo | null
    video?.webkitEnterFullscreen?.()
    return Boolean(video?.webkitEnterFullscreen)
  }
  catch {
    return false
  }
}

export async function leaveFullscreen(): Promise<void> {
  if (document.fullscreenElement)
    await document.exitFullscreen().catch(() => {})
}
