import { text } from './params'

const KEPT_MILLISECONDS = 5 * 60_000
/** characters of all the answers that one address has kept */
const MOST_KEPT = 8_000_000

interface Answer {
  answer: Promise<unknown>
  at: number
  address: string
  size: number
}

/** Answers a repeated request with the first reply: browsers send a request again when the connection breaks, even if the server has already handled it. */
export class IdempotentReplies {
  private readonly answers = new Map<string, Answer>()
  private readonly sizes = new Map<string, number>()

  /** Runs `work` for a new request id; a repeated one gets the first answer, or waits for it. */
  once({ headers, method }: Request, address: string, route: string, requestid: unknown, work: () => Promise<unknown>): Promise<unknown> {
    const id = text(requestid)
    if (method === 'GET' || !id || id.length > 64)
      return work()
    const key = [address, route, id, headers.get('x-auth-token'), headers.get('x-session-id')].join(' ')
    const known = this.answers.get(key)
    if (known)
      return known.answer
    this.forget()
    const answer = work()
    const kept = { answer, at: Date.now(), address, size: key.length }
    this.answers.set(key, kept)
    this.grow(address, kept.size)
    void answer.then((reply) => {
      if (this.answers.get(key) !== kept)
        return
      const more = JSON.stringify(reply ?? null).length
      kept.size += more
      this.grow(address, more)
    })
    return answer
  }

  /** An address that exceeds its share loses its oldest answers. */
  private grow(address: string, more: number) {
    this.sizes.set(address, (this.sizes.get(address) ?? 0) + more)
    for (const [key, kept] of this.answers) {
      if (this.sizes.get(address)! <= MOST_KEPT)
        return
      if (kept.address === address)
        this.drop(key, kept)
    }
  }

  private forget() {
    for (const [key, kept] of this.answers) {
      if (kept.at > Date.now() - KEPT_MILLISECONDS)
        return
      this.drop(key, kept)
    }
  }

  private drop(key: string, { address, size }: Answer) {
    this.answers.delete(key)
    const left = (this.sizes.get(address) ?? 0) - size
    if (left > 0)
      this.sizes.set(address, left)
    else
      this.sizes.delete(address)
  }
}
