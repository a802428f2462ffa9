import type { ChatMessage } from '@/shared/chat'

/** A conversation with a support bot. */
export interface BotConversation {
  /** the bot */
  member: { uid: number, nickname: string, avatar: string }
  /** under which the viewer's own messages appear; the server gives visitors one */
  uid: number
  title: string
  /** oldest first */
  messages: ChatMessage[]
  /** above 0 for a bot that is paid by the conversation */
  unit_price: number
  /** leads to everything that the page doesn't offer */
  redirect: string
  lastmid: ChatMessage['id']
}

export interface BotAnswer {
  type: string
  /** the stored question, or why there is none */
  message: Partial<ChatMessage> | string
  messages?: ChatMessage[]
  reply?: ChatMessage
  session_id?: string
}
