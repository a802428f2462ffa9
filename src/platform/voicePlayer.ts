/** What one voice tells while it plays; a voice that was replaced tells nothing more. */
export interface VoiceEvents {
  /** Its length in seconds, where the file tells it. */
  onLength?: (seconds: number) => void
  /** It sounds, at first and after a pause. */
  onPlay?: () => void
  /** By `pause`, or by the phone for a call or another app. */
  onPause?: () => void
  onEnd?: () => void
  /** Another voice has taken its place, or `stopVoice`. */
  onStop?: () => void
  /** `blocked`: the browser wants a touch before anything sounds. */
  onFail?: (reason: 'blocked' | 'unplayable') => void
}

export interface Voice {
  pause: () => void
  resume: () => void
  stop: () => void
}

/** One element for all: a touch unlocks it, and the next voice may follow without another. */
let element: HTMLAudioElement | undefined
let leave: (() => void) | undefined

export function stopVoice(): void {
  leave?.()
}

/** Plays an address from its beginning; one voice at a time. */
export function playVoice(address: string, events: VoiceEvents = {}): Voice {
  stopVoice()
  const audio = element ??= new Audio()
  const listening = new AbortController()

  /** No event after this one. */
  function close() {
    if (leave !== stop)
      return false
    leave = undefined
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
    if (leave === stop)
      audio.play().catch((error: Error) => error.name !== 'AbortError' && fail(error.name === 'NotAllowedError' ? 'blocked' : 'unplayable'))
  }

  leave = stop
  const on = (event: string, handle: () => void) => audio.addEventListener(event, handle, { signal: listening.signal })
  on('loadedmetadata', () => Number.isFinite(audio.duration) && events.onLength?.(audio.duration))
  on('playing', () => events.onPlay?.())
  // The end pauses as well.
  on('pause', () => audio.ended || events.onPause?.())
  on('ended', () => close() && events.onEnd?.())
  on('error', () => fail('unplayable'))
  audio.src = address
  start()
  return { pause: () => leave === stop && audio.pause(), resume: start, stop }
}
