import type { ChatMessage } from '@/shared/chat'
import { sameId } from './rows'
import type { ConversationRecord } from './types'

/** The fields that socket events about a conversation have in common. */
export interface LiveEvent {
  dialogid?: number
  chatid?: number
  dialogtype?: string
  /** type and id of the conversation */
  ctypeid?: string
  mid?: number
  raw?: ChatMessage
  spct?: string
  title?: string
}

export function isAboutConversation(chat: ConversationRecord, event: unknown): event is LiveEvent {
  const { dialogid, chatid, dialogtype } = event as LiveEvent
  return sameId(dialogid ?? chatid, chat.chatid) && dialogtype === chat.type
}
