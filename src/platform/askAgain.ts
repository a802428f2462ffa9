import { renewConnections, watchConnection } from './connections'
import { on } from './events'
import type { RawReply } from './httpReply'
import { isLineAlive } from './socket'
import { isUploading } from './upload'

/** ms without a byte; slow servers take longer, so the first request goes on */
const PATIENCE = 5000
/** Each further repetition waits so much longer. */
const GROWTH = 2
/** ms in which a line that works answers */
const QUICK = 1000
/** ms in which a server that has answered a repetition also answers the first request */
const GRACE = 500

interface Attempt {
  end: AbortController
  startedAt: number
  /** when the last piece of the reply came */
  heardAt?: number
}

/** Sends the request. `heard` is to be called for each piece of the reply. */
type Send = (isRepetition: boolean, signal: AbortSignal, heard: () => void) => Promise<RawReply>

/**
 * For requests that only read: if no answer comes, the request is sent again beside the first one, whose connection may
 * be dead, and the first reply counts.
 */
export function askAgain(address: string, send: Send, signal: AbortSignal): Promise<RawReply> {
  return new Promise((resolve, reject) => {
    let attempts: Attempt[] = []
    let patience = PATIENCE
    const connection = watchConnection(repeat)
    const now = () => performance.now()

    function drop(unwanted: Attempt[]) {
      attempts = attempts.filter(attempt => !unwanted.includes(attempt))
      unwanted.forEach(({ end }) => end.abort())
    }

    function finish() {
      connection.stop()
      stopListening()
      signal.removeEventListener('abort', cancel)
      drop(attempts)
    }

    function cancel() {
      finish()
      reject(signal.reason)
    }

    function attempt(isRepetition: boolean) {
      const mine: Attempt = { end: new AbortController(), startedAt: now() }
      attempts.push(mine)
      connection.expect(patience)
      send(isRepetition, mine.end.signal, () => {
        mine.heardAt = now()
        if (attempts.includes(mine))
          connection.expect(patience)
      }).then((reply) => {
        if (!attempts.includes(mine))
          return
        const [first = mine] = attempts
        const isDoubtful = first !== mine && now() - mine.startedAt < QUICK && !first.heardAt
        if (isDoubtful)
          setTimeout(judge, GRACE, attempts.shift())
        finish()
        resolve(reply)
      }, (error: unknown) => {
        if (!attempts.includes(mine))
          return
        drop([mine])
        if (attempts.length)
          return
        finish()
        reject(error)
      })
    }

    /** Servers may answer requests with the same cookies one after the other, so the first may still wait for a slow one. */
    function judge({ end, heardAt, startedAt }: Attempt) {
      end.abort()
      if (!heardAt && !isLineAlive(startedAt) && !isUploading())
        renewConnections(address)
    }

    function repeat() {
      patience *= GROWTH
      // More than two would keep the app's other requests from the few connections to a host.
      drop(attempts.slice(1))
      attempt(true)
    }

    const stopListening = on('ConnectionsRenewed', () => {
      drop(attempts.filter(({ heardAt = -Infinity }) => now() - heardAt > QUICK))
      if (!attempts.length)
        attempt(true)
    })
    signal.addEventListener('abort', cancel)
    if (signal.aborted)
      cancel()
    else
      attempt(false)
  })
}
