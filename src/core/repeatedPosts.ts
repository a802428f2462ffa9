import { newId } from '@/platform/newId'
import { unansweredId } from './unansweredPosts'

interface Post {
  content: string
  requestid: string
  /** ms; when it ended without an answer */
  lostAt?: number
}

/** ms after a failure in which an identical POST counts as its repetition */
const REPEAT_WINDOW = 5 * 60_000

/** The last POST to each subject, the first word of its route. */
const latest = new Map<string, Post>()

/** Tells POSTs apart, also those of different members. */
export const contentOf = (session: string, route: string, data: Record<string, unknown>) => JSON.stringify([session, route, data])

/**
 * Gives every POST its idempotency key, `requestid`. A repetition of an unanswered POST has the same key, so that the
 * server executes it only once. After another POST to the same subject, which may have undone the first, it gets a new
 * one. If a second execution would cost or create something, use `idempotentPost` or `postOnce`, which also work with
 * servers that ignore the key, and keep it over a restart.
 */
export function trackPost(session: string, route: string, data: Record<string, unknown>): Post {
  const subject = /^\w*/.exec(route)![0]
  const content = contentOf(session, route, data)
  const last = latest.get(subject)
  const isRepeated = last?.content === content && Date.now() - (last.lostAt ?? 0) < REPEAT_WINDOW
  const earlierId = !last || last.content === content ? unansweredId(content) : undefined
  const post = { content, requestid: earlierId || (isRepeated ? last.requestid : newId()) }
  latest.set(subject, post)
  return post
}
