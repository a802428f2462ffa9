export interface Player {
  src: string
  /** From the beginning. A start that the browser blocks is quiet. */
  play: () => void
  stop: () => void
  onStart?: () => void
  /** After every start: at the end, at a stop and at a failure. */
  onEnd?: () => void
}

/** Players that no touch has unlocked yet. */
const locked = new Set<HTMLAudioElement>()

/** Phones let an element sound later on its own when it was loaded during a touch. */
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
