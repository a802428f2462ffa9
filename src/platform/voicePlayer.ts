/** The events of one voice message. A voice that was replaced gets no more events. */
export interface VoiceEvents {
  /** The length in seconds, if the file contains it. */
  onLength?: (seconds: number) => void
  /** Playing has started or resumed. */
  onPlay?: () => void
  /** Paused by `pause`, or by the phone for a call or another app. */
  onPause?: () => void
  onEnd?: () => void
  /** Stopped by `stopVoice` or by another voice. */
  onStop?: () => void
  /** `blocked`: the browser requires a touch first. */
  onFail?: (reason: 'blocked' | 'unplayable') => void
}

export interface Voice {
  pause: () => void
  resume: () => void
  stop: () => void
}

/** One element for all voices: after a touch has unlocked it, the next voice can start without one. */
let element: HTMLAudioElement | undefined
let stopCurrent: (() => void) | undefined

function stopVoice(): void {
  stopCurrent?.()
}

/** Plays an address from its beginning; one voice at a time. */
export function playVoice(address: string, events: VoiceEvents = {}): Voice {
  stopVoice()
  const audio = element ??= new Audio()
  const listening = new AbortController()

  /** Ends this voice without further events; false when it has ended already. */
  function close() {
    if (stopCurrent !== stop)
      return false
    stopCurrent = undefined
    listening.abort()
    audio.pause()
    audio.removeAttribute('src')
    audio.load()
    return true
  }

  function stop() {
    if (close())
      events.onStop?.()
  }

  function fail(reason: 'blocked' | 'unplayable') {
    if (close())
      events.onFail?.(reason)
  }

  function start() {
    if (stopCurrent === stop)
      audio.play().catch((error: Error) => error.name !== 'AbortError' && fail(error.name === 'NotAllowedError' ? 'blocked' : 'unplayable'))
  }

  stopCurrent = stop
  const on = (event: string, handle: () => void) => audio.addEventListener(event, handle, { signal: listening.signal })
  on('loadedmetadata', () => Number.isFinite(audio.duration) && events.onLength?.(audio.duration))
  on('playing', () => events.onPlay?.())
  // The browser also sends "pause" at the end.
  on('pause', () => audio.ended || events.onPause?.())
  on('ended', () => close() && events.onEnd?.())
  on('error', () => fail('unplayable'))
  audio.src = address
  start()
  return { pause: () => stopCurrent === stop && audio.pause(), resume: start, stop }
}
