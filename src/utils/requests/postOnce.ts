import { core } from '@/core'
import type { ServerReply } from '@/core/reply.dto'
import { newId } from '@/platform/newId'

interface Made {
  id: number | string
}

/** Where to look for what has been made. */
export interface Listing<Row extends Made> {
  /** the member's own, at least the newest */
  list: () => Promise<Row[]>
  /** those of them that the page shows already */
  shown?: Row[]
  /** puts what was made in the place of its lost answer */
  answer: (made: Row) => ServerReply
  /** tells the lists apart that one route adds to */
  place?: string
}

interface Attempt {
  place: string
  requestid: string
  /** the last id before; absent when it can't tell any more what is new */
  newest?: number
}

/** Requests without an answer, by what they sent. */
const attempts = new Map<string, Attempt>()

const newestOf = (rows: Made[]) => Math.max(0, ...rows.map(({ id }) => Number(id) || 0))

/**
 * Posts what everybody would see twice: a moment, a comment, a link shared into a chat. Not every server knows idempotency
 * keys. So after a lost answer, `listing` is read first: when it shows something new, that is taken for what the lost
 * request has created. Only a message to hundreds of chats does without, since reading them all would take too long.
 * For what no list shows, there is `idempotentPost`.
 */
export async function postOnce<Row extends Made>(route: string, data: Record<string, unknown>, listing?: Listing<Row>, options: { mask?: boolean, quiet?: boolean } = {}): Promise<ServerReply> {
  const place = `${route} ${listing?.place ?? ''}`
  const words = JSON.stringify([core.userinfo.uid, place, data])
  const attempt: Attempt = attempts.get(words) ?? { place, requestid: newId() }
  if (listing) {
    const { newest } = attempt
    const rows = newest === undefined && listing.shown ? listing.shown : await listing.list().catch(() => undefined)
    const made = newest === undefined ? undefined : rows?.find(({ id }) => Number(id) > newest)
    if (made) {
      attempts.delete(words)
      return listing.answer(made)
    }
    attempt.newest ??= rows && newestOf(rows)
  }
  attempts.set(words, attempt)
  const reply = await core.post<ServerReply>(route, data, { ...options, requestid: attempt.requestid })
  attempts.delete(words)
  // What others have made in the same place looks just like this.
  if (core.isSuccess(reply))
    attempts.forEach(other => other.place === place && (other.newest = undefined))
  return reply
}
