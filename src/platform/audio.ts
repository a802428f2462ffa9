export interface Player {
  src: string
  /** Plays from the beginning. Nothing happens when the browser blocks it. */
  play: () => void
  stop: () => void
  onStart?: () => void
  /** Called once for each `onStart`: at the end, after a stop or a failure. */
  onEnd?: () => void
}

/** Players that still need a touch before the browser lets them play. */
const locked = new Set<HTMLAudioElement>()

/** Phones let an element play later without a touch if it was loaded during one. */
function unlock() {
  for (const element of locked) {
    if (element.paused)
      element.load()
  }
  locked.clear()
}

for (const touch of ['touchend', 'click'])
  globalThis.document?.addEventListener(touch, unlock, { capture: true, passive: true })

export function createPlayer({ src = '', loop = false }: { src?: string, loop?: boolean } = {}): Player {
  const element = new Audio()
  element.loop = loop
  locked.add(element)

  let source = ''
  let sounding = false

  const player: Player = {
    get src() {
      return source
    },
    set src(address) {
      if (address === source)
        return
      source = address
      element.src = address
    },
    play() {
      if (!source)
        return
      element.currentTime = 0
      element.play().catch(end)
    },
    stop() {
      element.pause()
      end()
    },
  }

  function end() {
    if (!sounding)
      return
    sounding = false
    player.onEnd?.()
  }

  element.addEventListener('playing', () => {
    if (sounding || element.paused)
      return
    sounding = true
    player.onStart?.()
  })
  element.addEventListener('ended', end)
  element.addEventListener('error', end)

  player.src = src
  return player
}
