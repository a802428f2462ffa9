import { cachereadsync, cachesetsync } from '@/core/cache'
import { type ConversationCache, conversationCacheKey } from '@/core/conversationCache'
import { readCard } from '@/core/messageCards'
import { type ChatMessage, kinds } from '@/shared/chat'
import type { MessageUpdate } from './events.dto'

/** Whether a message is a request for contact details or the reply to one. */
export function isContactExchange(message?: Pick<ChatMessage, 'highmode'>): boolean {
  return message?.highmode === kinds.exchangeRequest || message?.highmode === kinds.exchangeReply
}

/** Adds sender fields that are missing in the server's copy of a message. */
export function withSenderOf(old: ChatMessage, raw: ChatMessage): ChatMessage {
  return {
    ...raw,
    avatar: raw.avatar || old.avatar,
    nickname: raw.nickname || old.nickname,
    uid: raw.uid || old.uid,
    touid: raw.touid || old.touid,
  }
}

/** Updates a contact exchange in the cached conversation. */
export function patchConversation({ dialogtype, dialogid, mid, raw }: MessageUpdate): void {
  if (!raw)
    return
  const key = conversationCacheKey(dialogtype, dialogid)
  const cached = cachereadsync<ConversationCache>(key)
  if (!cached) {
    const id = raw.id || mid
    cachesetsync(key, { lastid: id, firstid: id, message: [readCard(raw)], title: '', hasRemain: false, postApi: '' })
    return
  }
  const old = cached.message?.find(message => message.id === mid)
  if (!old)
    return
  const messages = cached.message.map(message => message === old ? readCard(withSenderOf(old, raw)) : message)
  cachesetsync(key, { ...cached, message: messages })
}
