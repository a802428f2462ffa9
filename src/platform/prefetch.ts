import { readReply, withQuery, type RawReply } from './httpReply'

/** Whoever asks later than this wants to know how things are then. */
const timeout = 60_000

let asked: { address: string, reply: Promise<RawReply> } | undefined

/** Sends a GET before the app runs. The app's own request for the same then gets its reply, read already. */
export function prefetch(url: string, data: Record<string, unknown>): void {
  const address = withQuery(url, data)
  const reply = fetch(address, { signal: AbortSignal.timeout(timeout) }).then(readReply)
  // Whoever takes the reply hears of a failure.
  reply.catch(() => {})
  asked = { address, reply }
  setTimeout(() => { asked = undefined }, timeout)
}

/** The reply to this address, or on its way, once. */
export function takePrefetched(address: string): Promise<RawReply> | undefined {
  if (asked?.address !== address)
    return undefined
  const { reply } = asked
  asked = undefined
  return reply
}
