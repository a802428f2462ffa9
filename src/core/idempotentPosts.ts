import { newId } from '@/platform/newId'

interface Post {
  words: string
  requestid: string
  /** when it ended without an answer */
  lostAt?: number
}

/** ms; the same data sent later than this are a new request */
const PATIENCE = 5 * 60_000

/** The last request of each kind, by the first word of its route. */
const latest = new Map<string, Post>()

/**
 * Gives every POST its idempotency key, `requestid`. The server may have done what it was asked although the answer was
 * lost, so the same data sent again keep the key. They get a new one after another POST of the same kind, which may have
 * undone the first. Where doing it twice costs or creates something, this isn't enough: `idempotentPost` keeps the key
 * until there is an answer, and `postOnce` also helps with servers that don't know the key.
 */
export function idempotentPost(asker: string, route: string, data: Record<string, unknown>): Post {
  const subject = /^\w*/.exec(route)![0]
  const words = JSON.stringify([asker, route, data])
  const last = latest.get(subject)
  const isRepeated = last?.words === words && Date.now() - (last.lostAt ?? 0) < PATIENCE
  const post = { words, requestid: isRepeated ? last.requestid : newId() }
  latest.set(subject, post)
  return post
}
