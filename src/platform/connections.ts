import { isOnline } from './device'
import { emit } from './events'

declare module './events' {
  interface AppEvents {
    /** An answer is taking long: its connection may be dead. */
    AnswerLate: void
    /** The connections from before are dead, while new ones work. */
    ConnectionsRenewed: void
  }
}

/** HTTP/1.1 connections that a browser opens to a host, and as many more for requests without credentials */
const MAX_CONNECTIONS = 6
/** ms in which the browser has given its idle connections to waiting requests */
const HANDOUT_TIME = 200
/** ms without a byte after which a browser checks an HTTP/2 connection, but only when it gets another request */
const UNCHECKED_TIME = 10_000
/** ms between such requests */
const CHECK_INTERVAL = 2000
/** ms in which that has replaced a dead one */
const REPLACING_TIME = 30_000
/** ms */
const MIN_PAUSE = 5000
/** On a slow line, what waits for others may take so many times what a small request takes. */
const SLOWNESS = 4
/** ms after which a small request without an answer is sent again; in a tunnel it is lost */
const TRIAL_TIME = 8000

let trial = Promise.resolve()
let triedAt = -Infinity

/**
 * Resolves when another connection has answered a small request, and a slow line would have had the time for all other
 * answers as well. May never resolve. It asks for the app's own page, which takes no server long.
 */
function otherConnectionAnswers(): Promise<void> {
  const startedAt = performance.now()
  if (startedAt - triedAt >= TRIAL_TIME) {
    triedAt = startedAt
    const end = new AbortController()
    setTimeout(() => end.abort(), 2 * TRIAL_TIME)
    trial = fetch('/', { method: 'HEAD', credentials: 'omit', cache: 'no-store', redirect: 'manual', signal: end.signal }).catch(() => {
      // A proxy that closes the connection tells as much as an answer. Without a network, the browser itself refuses.
      if (end.signal.aborted || !isOnline())
        return new Promise<never>(() => {})
    }).then(() => {
      // In case that only this request was held up, another one may follow.
      triedAt = -Infinity
      return new Promise(resolve => setTimeout(resolve, (SLOWNESS - 1) * (performance.now() - startedAt)))
    })
  }
  return trial
}

/**
 * Tells when a connection seems to be dead. After `expect(patience)`, it has so many ms to bring something, and longer on a
 * slow line, where it may only wait for others.
 */
export function watchConnection(onDead: () => void) {
  let timer: ReturnType<typeof setTimeout> | undefined
  /** changes with each sign of life */
  let silence = 0

  function stop() {
    clearTimeout(timer)
    silence++
  }

  function expect(patience: number) {
    stop()
    timer = setTimeout(check, patience, silence)
  }

  async function check(since: number) {
    timer = setTimeout(check, TRIAL_TIME, since)
    await otherConnectionAnswers()
    if (since !== silence)
      return
    stop()
    onDead()
  }

  return { expect, stop }
}

let renewedAt = -Infinity
const age = () => performance.now() - renewedAt

/** Whether requests with credentials may still get a dead connection. */
export const mayBeDead = () => age() < REPLACING_TIME

/**
 * Connections may die without being closed: they take requests and never answer. The browser doesn't notice and gives
 * its idle ones to the next requests, so these small ones take them, and close them when they are aborted.
 */
function closeIdleConnections(address: string, count = MAX_CONNECTIONS) {
  const end = new AbortController()
  for (const credentials of ['include', 'omit'] as const) {
    for (let sent = 0; sent < count; sent++)
      fetch(new URL('/', address), { method: 'HEAD', mode: 'no-cors', cache: 'no-store', credentials, signal: end.signal }).catch(() => {})
  }
  setTimeout(() => end.abort(), HANDOUT_TIME)
}

/** To be called when a new connection has answered at once where an older one stays silent. */
export function renewConnections(address: string): void {
  if (age() < MIN_PAUSE)
    return
  renewedAt = performance.now()
  closeIdleConnections(address)
  for (let pause = CHECK_INTERVAL; pause <= UNCHECKED_TIME; pause += CHECK_INTERVAL)
    setTimeout(closeIdleConnections, pause, address, 1)
  emit('ConnectionsRenewed')
}
