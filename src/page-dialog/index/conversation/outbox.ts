import { core } from '@/core'
import type { ChatMessage } from '@/core/chat'
import { type ConversationCache, conversationCacheKey } from '@/core/conversationCache'
import { emit } from '@/platform/events'
import { failMessage, isSending, settleMessage } from './rows'

/** What became of a message on its way to the server. */
export interface MessageOutcome {
  type: string
  cid: number
  /** the temporary id */
  id: ChatMessage['id']
  /** absent when it failed */
  stored?: ChatMessage
}

declare module '@/platform/events' {
  interface AppEvents {
    ChatMessageOutcome: MessageOutcome
  }
}

/** Messages that are being sent; they go on when their page is closed. */
const underway = new Set<ChatMessage['id']>()

/** The last message on its way to each conversation. */
const lines = new Map<string, Promise<unknown>>()

/** One after the other, or the server might store them in another order. */
export function inLine<T>(conversation: string, send: () => Promise<T>): Promise<T> {
  const result = (lines.get(conversation) ?? Promise.resolve()).then(send)
  lines.set(conversation, result.catch(() => {}))
  return result
}

// Ids stay unique among the unsent messages that earlier runs of the app have left in the cache.
let lastTemporary = Date.now()

export const temporaryId = () => `temp${++lastTemporary}`

export function setOut(id: ChatMessage['id']) {
  underway.add(id)
}

export function applyOutcome(rows: ChatMessage[], { id, stored }: MessageOutcome) {
  return stored ? settleMessage(rows, id, stored) : failMessage(rows, id)
}

/** Open pages of the conversation show it; without one the phone's copy is set right. */
export function arrive(outcome: MessageOutcome) {
  underway.delete(outcome.id)
  emit('ChatMessageOutcome', outcome)
  const key = conversationCacheKey(outcome.type, outcome.cid)
  const cache = core.cachereadsync<ConversationCache>(key)
  if (cache?.message.some(row => row.id === outcome.id))
    core.cachesetsync(key, { ...cache, message: applyOutcome(cache.message, outcome) })
}

/** Whether a message got through can't be known once the app has been started anew. */
export function withInterrupted(rows: ChatMessage[]): ChatMessage[] {
  return rows.reduce((held, row) => isSending(row) && !underway.has(row.id) ? failMessage(held, row.id) : held, rows)
}
