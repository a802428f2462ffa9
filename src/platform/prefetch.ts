import { readReply, withQuery, type RawReply } from './httpReply'

/** ms after which a prefetched reply is too old to be used */
const TIMEOUT = 60_000

let prefetched: { address: string, reply: Promise<RawReply> } | undefined

/** Sends a GET request before the app has loaded. The app's own request to the same address then gets this reply. */
export function prefetch(url: string, data: Record<string, unknown>): void {
  const address = withQuery(url, data)
  const tooOld = new AbortController()
  const reply = fetch(address, { cache: 'no-store', signal: tooOld.signal }).then(readReply)
  // The request that takes the reply handles a failure.
  reply.catch(() => {})
  prefetched = { address, reply }
  setTimeout(() => {
    prefetched = undefined
    tooOld.abort()
  }, TIMEOUT)
}

/** The prefetched reply for this address, which may still be pending. It can be taken once. */
export function takePrefetched(address: string): Promise<RawReply> | undefined {
  if (prefetched?.address !== address)
    return undefined
  const { reply } = prefetched
  prefetched = undefined
  return reply
}
