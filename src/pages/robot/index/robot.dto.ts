import type { ChatMessage } from '@/shared/chat'

/** A conversation with a support bot. */
export interface BotConversation {
  /** the bot */
  member: { uid: number, nickname: string, avatar: string }
  /** the viewer's uid in this conversation; visitors get a temporary one from the server */
  uid: number
  title: string
  /** oldest first */
  messages: ChatMessage[]
  /** above 0 for a bot whose conversations cost money */
  unit_price: number
  /** the page to open for functions that this one lacks */
  redirect: string
  lastmid: ChatMessage['id']
}

export interface BotAnswer {
  type: string
  /** the stored question, or the error text */
  message: Partial<ChatMessage> | string
  messages?: ChatMessage[]
  reply?: ChatMessage
  session_id?: string
}
