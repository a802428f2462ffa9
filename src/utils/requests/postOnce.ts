import { core } from '@/core'
import { CallFailed } from '@/core/callFailed'
import type { ServerReply } from '@/core/reply.dto'
import { addUnanswered, removeUnanswered, unansweredId } from '@/core/unansweredPosts'
import { newId } from '@/platform/newId'
import { confirmRepetition } from './idempotentPost'

interface Created {
  id: number | string
}

/** How to find a record that was created although the reply was lost. */
interface Listing<Row extends Created> {
  /** loads at least the newest records, and those after `after` if it is given; undefined if the server doesn't tell */
  list: (after?: number) => Promise<Row[] | undefined>
  /** tells the member's own records, if the list has others, too */
  isOwn?: (row: Row) => boolean
  /** the records that the page shows already; undefined if it hasn't loaded them */
  shown?: Row[]
  /** builds the reply that was lost from the created record */
  answer: (created: Row) => ServerReply
  /** distinguishes lists if one route creates records in several */
  place?: string
}

export interface OnceOptions {
  mask?: boolean
  quiet?: boolean
  failureText?: string
  /** for the routes that create something with a GET */
  method?: 'GET'
}

/** A request without a reply. */
interface Attempt {
  requestid: string
  /** its record, once a lookup has found it */
  created?: Created
  /** no list can tell whether it has created a record */
  isUnclear?: boolean
}

/** By their content. */
const attempts = new Map<string, Attempt>()
/**
 * The last request to each list, with the newest id before it; without `attempt` if it was answered. Each request first
 * settles the one before, so a new record can only belong to one of them, whatever the server has made of its text.
 */
const latest = new Map<string, { attempt?: Attempt, newest: number }>()

const newestOf = (rows: Created[]) => Math.max(0, ...rows.map(({ id }) => Number(id) || 0))

/**
 * Finds out what has become of the last request to a list, and gives the list's newest id, or Infinity if that isn't
 * known. Throws if the list can't be loaded after a lost reply.
 */
async function lookUp<Row extends Created>(place: string, { list, isOwn = () => true, shown }: Listing<Row>): Promise<number> {
  const { attempt, newest } = latest.get(place) ?? {}
  const load = () => list(attempt && newest).catch((error: unknown) => {
    // If no reply was lost, a list that fails must not keep the member from posting.
    if (attempt || (error instanceof CallFailed && error.reason === 'session'))
      throw error
    return undefined
  })
  // After an earlier request the page may be behind.
  const rows = newest === undefined && shown ? shown : await load()
  if (!attempt || newest === undefined)
    return rows ? newestOf(rows) : Infinity
  attempt.isUnclear = !rows
  if (!rows)
    return Infinity
  attempt.created ??= rows.find(row => Number(row.id) > newest && isOwn(row))
  latest.set(place, { newest })
  return newestOf(rows)
}

/**
 * Creates a record that others would see twice if it was sent twice: a moment, a comment, a link in a chat. Servers may
 * ignore idempotency keys, so after a lost reply nothing is posted until `listing` has shown that the record isn't there,
 * or the member has agreed to a repetition because it can't tell. Without `listing`, which would take too long for a
 * message to hundreds of chats, only the key protects against duplicates, so ask the member before a repetition. Use
 * `idempotentPost` for requests whose result is in no list.
 */
export async function postOnce<Row extends Created>(route: string, data: Record<string, unknown>, listing?: Listing<Row>, { method, ...options }: OnceOptions = {}): Promise<ServerReply> {
  const place = JSON.stringify([core.userinfo.uid, route, listing?.place])
  const content = place + JSON.stringify(data)
  const earlierId = unansweredId(content)
  // After a restart, nobody knows any more which records are newer than the attempt.
  const attempt = attempts.get(content) ?? { requestid: earlierId || newId(), isUnclear: earlierId !== undefined }
  const newest = !listing || attempt.created
    ? Infinity
    : await lookUp(place, listing).catch((error: unknown) => {
        if (!options.quiet && error instanceof CallFailed && error.reason !== 'session')
          core.toast(options.failureText ?? '网络链接失败')
        throw error
      })
  if (listing && attempt.created) {
    attempts.delete(content)
    removeUnanswered([content])
    return listing.answer(attempt.created as Row)
  }
  if (attempt.isUnclear && !await confirmRepetition())
    throw new CallFailed('abort')
  attempts.set(content, attempt)
  // Without a network, nothing leaves the phone, and members aren't asked whether to send again.
  if (listing && core.networkState) {
    attempt.isUnclear = newest === Infinity
    addUnanswered([content], attempt.requestid)
  }
  // Without the newest id before it, its record can't be recognised, so nothing has to wait for the list.
  latest.set(place, { attempt: newest < Infinity ? attempt : undefined, newest })
  const call = { ...options, requestid: attempt.requestid }
  const reply = method ? await core.get<ServerReply>(route, data, call) : await core.post<ServerReply>(route, data, call)
  attempts.delete(content)
  removeUnanswered([content])
  latest.set(place, { newest })
  return reply
}
