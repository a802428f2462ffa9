import { text } from './params'

const KEPT_MILLISECONDS = 5 * 60_000

/** Browsers send a request again when its connection breaks, though the server may have done what it asked for. */
export class Repeats {
  private readonly answers = new Map<string, { answer: Promise<unknown>, at: number }>()

  /** A request that came before, from the same phone, gets the answer of the first time, or waits for it. */
  once({ headers, method }: Request, route: string, requestid: unknown, work: () => Promise<unknown>): Promise<unknown> {
    const id = text(requestid)
    if (method === 'GET' || !id || id.length > 64)
      return work()
    const key = [route, id, headers.get('x-auth-token'), headers.get('x-session-id')].join(' ')
    const known = this.answers.get(key)
    if (known)
      return known.answer
    this.forget()
    const answer = work()
    this.answers.set(key, { answer, at: Date.now() })
    return answer
  }

  private forget() {
    for (const [key, { at }] of this.answers) {
      if (at > Date.now() - KEPT_MILLISECONDS)
        return
      this.answers.delete(key)
    }
  }
}
