import { on } from '@/platform/events'
import { shareInTabs, storage } from '@/platform/storage'
import { fnv1a32 } from '@/shared/contactsCompact'
import { cacheKey } from './cache'
import { sessionStamp } from './credentials'
import { keepOnReload } from './persistentKeys'

/** A POST that mustn't be repeated unasked, from just before it leaves the phone until its answer is known. */
interface UnansweredPost {
  /** its idempotency key; empty for one of several recipients */
  requestid: string
  /** ms */
  sentAt: number
}

/** ms after which the member surely knows from the records what has become of it */
const LIFETIME = 24 * 3600_000
const MAX_NUMBER = 500
const KEY_PREFIX = 'unanswered_'

const isUnansweredKey = (key: string) => key.startsWith(KEY_PREFIX)
/** With only a digest of the content, nobody can read amounts, receivers or texts from the storage. */
const keyOf = (content: string) => cacheKey(`${KEY_PREFIX}${fnv1a32(content).toString(36)}`)
const isCurrent = ({ sentAt }: UnansweredPost) => Date.now() - sentAt < LIFETIME

shareInTabs(isUnansweredKey)
keepOnReload(isUnansweredKey)
on('userLogin', removeOutdated)

/**
 * Those of this run, with their session. Signing out clears the storage, but the member may sign in again and repeat
 * one of them.
 */
const ofThisRun = new Map<string, UnansweredPost & { session: string }>()

function removeOutdated() {
  const posts = storage.keys().filter(isUnansweredKey)
    .map(key => ({ key, sentAt: 0, requestid: '', ...storage.get<UnansweredPost>(key) }))
    .sort((one, other) => other.sentAt - one.sentAt)
  for (const [index, post] of posts.entries()) {
    if (index >= MAX_NUMBER || !isCurrent(post))
      storage.remove(post.key)
  }
}

/** The idempotency key of the POST with this content, if its answer is unknown. */
export function unansweredId(content: string): string | undefined {
  const key = keyOf(content)
  const earlier = ofThisRun.get(key)
  // Within a session the storage knows better, since another tab may have got an answer.
  const post = storage.get<UnansweredPost>(key) ?? (earlier?.session === sessionStamp() ? undefined : earlier)
  return post && isCurrent(post) ? post.requestid : undefined
}

/** To be called before the POST leaves the phone, since the app may be closed before its answer comes. */
export function addUnanswered(contents: string[], requestid = '') {
  const post = { requestid, sentAt: Date.now() }
  for (const key of contents.map(keyOf)) {
    storage.set(key, post)
    ofThisRun.set(key, { ...post, session: sessionStamp() })
  }
  removeOutdated()
}

export function removeUnanswered(contents: string[]) {
  for (const key of contents.map(keyOf)) {
    storage.remove(key)
    ofThisRun.delete(key)
  }
}
