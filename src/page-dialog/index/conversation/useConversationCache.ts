import { core } from '@/core'
import { isNotice } from '@/core/chat'
import { type ConversationCache, conversationCacheKey } from '@/core/conversationCache'
import { storedId } from './rows'
import type { ConversationRecord } from './types'

const rowsKept = 50

/** The phone's copy of the newest messages; notices have none. */
export function useConversationCache(chat: ConversationRecord) {
  const key = () => conversationCacheKey(chat.type, chat.chatid)

  function DialogCache() {
    if (isNotice(chat))
      return
    const { messages, title, lastid, firstid } = chat.data
    const message = messages.slice(-rowsKept)
    const first = message.find(storedId)
    void core.cacheset(key(), {
      lastid,
      firstid: first && message.length < messages.length ? first.id : firstid,
      message,
      title,
      hasRemain: chat.chatHasRemain,
      postApi: { ...chat.postApi },
    } satisfies ConversationCache)
  }

  return {
    DialogCache,
    /** At once, so that the page is drawn with the messages that it showed last. */
    readCache: () => isNotice(chat) ? null : core.cachereadsync<ConversationCache>(key()),
    dropCache: () => core.cacheremove(key()),
  }
}
