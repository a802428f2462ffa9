import { core } from '@/core'
import type { ServerReply } from '@/core/reply.dto'
import { newId } from '@/platform/newId'

interface Created {
  id: number | string
}

/** How to find a record that was created although the reply was lost. */
interface Listing<Row extends Created> {
  /** loads the member's own records, at least the newest */
  list: () => Promise<Row[]>
  /** the records that the page shows already */
  shown?: Row[]
  /** builds the reply that was lost from the created record */
  answer: (created: Row) => ServerReply
  /** distinguishes lists if one route creates records in several */
  place?: string
}

interface Attempt {
  place: string
  requestid: string
  /** the newest id before the attempt; undefined if new records can no longer be recognised */
  newest?: number
}

/** Requests without a reply, by their content. */
const attempts = new Map<string, Attempt>()

const newestOf = (rows: Created[]) => Math.max(0, ...rows.map(({ id }) => Number(id) || 0))

/**
 * Creates a record that others would see twice if it was sent twice: a moment, a comment, a link in a chat. Some servers
 * ignore idempotency keys, so after a lost reply the records of `listing` are loaded first, and a new one counts as
 * created by the lost request. Without `listing`, which would take too long for a message to hundreds of chats, only the
 * key protects against duplicates. Use `idempotentPost` for requests whose result is in no list.
 */
export async function postOnce<Row extends Created>(route: string, data: Record<string, unknown>, listing?: Listing<Row>, options: { mask?: boolean, quiet?: boolean } = {}): Promise<ServerReply> {
  const place = `${route} ${listing?.place ?? ''}`
  const content = JSON.stringify([core.userinfo.uid, place, data])
  const attempt: Attempt = attempts.get(content) ?? { place, requestid: newId() }
  if (listing) {
    const { newest } = attempt
    const rows = newest === undefined && listing.shown ? listing.shown : await listing.list().catch(() => undefined)
    const created = newest === undefined ? undefined : rows?.find(({ id }) => Number(id) > newest)
    if (created) {
      attempts.delete(content)
      return listing.answer(created)
    }
    attempt.newest ??= rows && newestOf(rows)
  }
  attempts.set(content, attempt)
  const reply = await core.post<ServerReply>(route, data, { ...options, requestid: attempt.requestid })
  attempts.delete(content)
  // Other attempts in the same list can't tell their new records from this one any more.
  if (core.isSuccess(reply))
    attempts.forEach(other => other.place === place && (other.newest = undefined))
  return reply
}
