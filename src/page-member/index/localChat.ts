import { core } from '@/core'
import { type ConversationCache, conversationCacheKey } from '@/core/conversationCache'
import { emit } from '@/platform/events'

const keyOf = (uid: number) => conversationCacheKey('normal', uid)

/** What this phone has kept of the private chat with a member. */
export const readLocalChat = (uid: number) => core.cacheread<ConversationCache>(keyOf(uid))

/** Empties it, also where it is open. The server's history stays. */
export async function clearLocalChat(uid: number) {
  const kept = await readLocalChat(uid)
  if (kept)
    await core.cacheset(keyOf(uid), { ...kept, message: [] })
  emit('ClearMessages', { type: 'normal', chatid: uid })
}
