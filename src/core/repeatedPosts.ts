import { newId } from '@/platform/newId'

interface Post {
  words: string
  requestid: string
  /** when it ended without an answer */
  lostAt?: number
}

/** Later the same words are meant anew. */
const PATIENCE = 5 * 60_000

/** What was asked for last, by the first word of its route. */
const latest = new Map<string, Post>()

/**
 * The server may have done what nobody has answered. Whoever then asks again in the same words means the same request:
 * it keeps its id, unless something else was asked for meanwhile, which may have undone the first.
 */
export function postFor(asker: string, route: string, data: Record<string, unknown>): Post {
  const subject = /^\w*/.exec(route)![0]
  const words = JSON.stringify([asker, route, data])
  const last = latest.get(subject)
  const isRepeated = last?.words === words && Date.now() - (last.lostAt ?? 0) < PATIENCE
  const post = { words, requestid: isRepeated ? last.requestid : newId() }
  latest.set(subject, post)
  return post
}
