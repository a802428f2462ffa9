/*
 * Goes through the stored keys once, picks the conversation copies and splits each one. The mark
 * and the outbox entries are written before the copy is stored without them, and the flag that
 * ends the work comes last, so a run that breaks off starts again with what the copies still hold.
 */
import { storage } from '@/platform/storage'
import type { ChatMessage, DialogType } from '@/shared/chat'
import { cacheKey } from './cache'
import type { ClearedMark, ConversationCache } from './conversationCache'
import { type OutboxMessage, addToOutbox } from './outbox'

interface OlderRow extends ChatMessage {
  unsent?: Pick<OutboxMessage, 'body' | 'medium'> & { route: string, after?: number, refused?: boolean }
}

type OlderCache = Omit<ConversationCache, 'message'> & { message?: OlderRow[], cleared?: number }

const DONE_KEY = 'conversation_caches_split'

/** Earlier versions kept unsent messages and the mark of a cleared chat within its copy. Moves them to their own keys. */
export function splitOlderCaches() {
  if (storage.get(DONE_KEY))
    return
  for (const key of storage.keys()) {
    // "normal_12_7_…" gives type "normal", cid "12" and uid "7". A key that differs from
    // `cacheKey(own)` yields an empty cache, so nothing below touches it.
    const [, own = '', type, cid, uid] = /^((normal|group)_(\d+)_(\d+))_/.exec(key) ?? []
    const { cleared, message = [], ...cache } = (key === cacheKey(own) && storage.get<OlderCache>(key)) || {} as OlderCache
    if (cleared)
      storage.set(`cleared_${key}`, { id: cleared, addtime: 0 } satisfies ClearedMark)
    const first = message.find(({ unsent }) => unsent && !unsent.refused && !unsent.medium)
    for (const { unsent, ...row } of message) {
      if (!unsent)
        continue
      const { body, medium, after = cache.lastid, refused } = unsent
      const place = { type: type as DialogType, cid: Number(cid), title: cache.title, avatar: '' }
      const route = (typeof cache.postApi === 'object' && cache.postApi[unsent.route]) || 'dialog/postchat'
      const id = row.id as OutboxMessage['id']
      // The digits of the id serve as the time: "temp1700" was written at 1700.
      const writtenAt = Number(id.replace('temp', ''))
      // The others were waiting behind the first.
      const tried = !medium && !refused && (id === first?.id || row.status === -1)
      addToOutbox({ id, uid: Number(uid), place, writtenAt, row, route, body, medium, after, tried, outdated: true, failures: 0, stopped: refused })
    }
    // Copies that held neither a mark nor unsent messages aren't written again.
    if (cleared || message.some(({ unsent }) => unsent))
      storage.set(key, { ...cache, message: message.filter(({ unsent }) => !unsent) })
  }
  storage.set(DONE_KEY, true)
}
