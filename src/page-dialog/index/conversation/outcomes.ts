import { core } from '@/core'
import { emitInTabs } from '@/core/browserTabs'
import { type ConversationCache, conversationCacheKey } from '@/core/conversationCache'
import type { ChatMessage, DialogType } from '@/shared/chat'
import type { PostPlace } from './previews'
import { failMessage, settleMessage } from './rows'

/** The result of an attempt to send a message. */
interface MessageOutcome {
  type: DialogType
  cid: number
  /** the temporary id */
  id: ChatMessage['id']
  /** the stored message; absent when sending failed */
  stored?: ChatMessage
  /** the message isn't retried automatically */
  refused?: boolean
  /** the server has replied, so the next attempt is a new request */
  answered?: boolean
  /** the phone is offline; the message is sent when the connection is back */
  waiting?: boolean
  /** the member has deleted the message before it was sent */
  deleted?: boolean
}

declare module '@/platform/events' {
  interface AppEvents {
    ChatMessageOutcome: MessageOutcome
  }
}

/** Updates the cached conversation, whose page may be closed, and tells open pages of it in every tab. */
export function reportOutcome({ type, cid, id, stored, refused, answered, waiting }: MessageOutcome) {
  const outcome = { type, cid, id, stored, refused, answered, waiting }
  changeCachedRows(outcome, id, rows => applyOutcome(rows, outcome))
  emitInTabs('ChatMessageOutcome', outcome)
}

export function applyOutcome(rows: ChatMessage[], { id, stored, refused, answered, waiting, deleted }: MessageOutcome) {
  if (deleted)
    return rows.filter(row => row.id !== id)
  if (waiting)
    return rows.map(row => row.id === id ? { ...row, status: 0 } : row)
  return stored ? settleMessage(rows, id, stored) : failMessage(rows, id, refused, answered)
}

/** Changes the cached conversation that has the message, whether or not its page is open. */
export function changeCachedRows({ type, cid }: Pick<PostPlace, 'type' | 'cid'>, id: ChatMessage['id'], change: (rows: ChatMessage[]) => ChatMessage[]) {
  const key = conversationCacheKey(type, cid)
  const cache = core.cachereadsync<ConversationCache>(key)
  if (cache?.message.some(row => row.id === id))
    core.cachesetsync(key, { ...cache, message: change(cache.message) })
}
