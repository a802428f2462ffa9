import { text } from './params'

/** milliseconds */
const LIFETIME = 5 * 60_000
/** characters of all cached replies to one address */
const MAX_SIZE_PER_ADDRESS = 8_000_000

interface CachedReply {
  reply: Promise<unknown>
  at: number
  address: string
  size: number
}

/**
 * Answers a repeated request with the first reply: browsers send a request again when the connection breaks, even if
 * the server has already handled it.
 */
export class IdempotentReplies {
  private readonly replies = new Map<string, CachedReply>()
  private readonly sizes = new Map<string, number>()

  /**
   * Runs `work` for a new request id. A repeated one gets the reply to the first request, and waits for it if
   * necessary.
   */
  once({ headers, method }: Request, address: string, route: string, requestid: unknown, work: () => Promise<unknown>): Promise<unknown> {
    const id = text(requestid)
    if (method === 'GET' || !id || id.length > 64)
      return work()
    const key = [address, route, id, headers.get('x-auth-token'), headers.get('x-session-id')].join(' ')
    // The app keeps the key of an unanswered payment for longer. By then, the member may want a second one.
    this.removeExpired()
    const known = this.replies.get(key)
    if (known)
      return known.reply
    const reply = work()
    const cached = { reply, at: Date.now(), address, size: key.length }
    this.replies.set(key, cached)
    this.addSize(address, cached.size)
    void reply.then((value) => {
      if (this.replies.get(key) !== cached)
        return
      const size = JSON.stringify(value ?? null).length
      cached.size += size
      this.addSize(address, size)
    })
    return reply
  }

  /** Removes the oldest replies of an address that exceeds its limit. */
  private addSize(address: string, size: number) {
    this.sizes.set(address, (this.sizes.get(address) ?? 0) + size)
    for (const [key, cached] of this.replies) {
      if (this.sizes.get(address)! <= MAX_SIZE_PER_ADDRESS)
        return
      if (cached.address === address)
        this.remove(key, cached)
    }
  }

  private removeExpired() {
    for (const [key, cached] of this.replies) {
      if (cached.at > Date.now() - LIFETIME)
        return
      this.remove(key, cached)
    }
  }

  private remove(key: string, { address, size }: CachedReply) {
    this.replies.delete(key)
    const left = (this.sizes.get(address) ?? 0) - size
    if (left > 0)
      this.sizes.set(address, left)
    else
      this.sizes.delete(address)
  }
}
