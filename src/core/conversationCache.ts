import { emit } from '@/platform/events'
import { shareInTabs, storage } from '@/platform/storage'
import type { ChatMessage, DialogType } from '@/shared/chat'
import { cacheread, cacheset } from './cache'
import { keepOnReload } from './persistentKeys'
import { state } from './state'

/** The phone's copy of one conversation, kept through the core's cache. */
export interface ConversationCache {
  /** id of the last message, 0 when there is none */
  lastid: number
  firstid: number
  /** oldest first */
  message: ChatMessage[]
  title: string
  /** the safety reminder has been shown in this conversation */
  hasRemain: boolean
  /** the routes that the conversation works with */
  postApi: Record<string, string> | string
  /** the member has emptied the conversation up to this message, on this phone only */
  cleared?: number
}

declare module '@/platform/events' {
  interface AppEvents {
    /** The history of a conversation was emptied on this phone. */
    ClearMessages: { type: string, chatid: number | string }
  }
}

/* Both keys are separate for each member. */

export function conversationCacheKey(type: string, cid: number | string) {
  return `${type}_${cid}_${state.userinfo.uid}`
}

/**
 * Clears the conversation on this phone, also in an open chat page. The server keeps the history, which isn't shown
 * here again.
 */
export async function clearConversation(type: string, cid: number) {
  const key = conversationCacheKey(type, cid)
  const kept = await cacheread<ConversationCache>(key)
  if (kept)
    await cacheset(key, { ...kept, message: [], cleared: kept.lastid || kept.cleared } satisfies ConversationCache)
  emit('ClearMessages', { type, chatid: cid })
}

const DRAFT_PREFIX = 'MessageTemp'

/** The storage key of an unsent text. */
export function draftKey(type: string, cid: number | string) {
  return `${DRAFT_PREFIX}${type}${cid}_${state.userinfo.uid}`
}

/** type, id and member */
const conversationPattern = /^(normal|group)_(\d+)_(\d+)_/

const isDraft = (key: string) => /^MessageTemp[a-z_]+\d+_\d+_/.test(key)
const isConversation = (key: string) => conversationPattern.test(key)

const hasUnsent = ({ message }: Partial<ConversationCache>) =>
  message?.some(({ id, status }) => status !== 1 && String(id).startsWith('temp')) ?? false

/** The signed-in member's conversations with messages that the server hasn't stored yet. */
export function unsentConversations(): { type: DialogType, cid: number, cache: ConversationCache }[] {
  return storage.keys().flatMap((key) => {
    const [, type, cid, uid] = conversationPattern.exec(key) ?? []
    const cache = uid && Number(uid) === state.userinfo.uid ? storage.get<ConversationCache>(key) : undefined
    return cache && hasUnsent(cache) ? { type: type as DialogType, cid: Number(cid), cache } : []
  })
}

/** Whether a cached conversation has data that the server lacks: unsent messages, or that the member has cleared it. */
function hasLocalData(key: string) {
  const cache = isConversation(key) ? storage.get<ConversationCache>(key) : undefined
  return !!cache && (!!cache.cleared || hasUnsent(cache))
}

keepOnReload(key => isDraft(key) || hasLocalData(key))
shareInTabs(key => isDraft(key) || isConversation(key))
