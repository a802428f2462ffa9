import type { ChatMessage } from '@/core/chat'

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
  lastmid: number | string
}

export interface BotAnswer {
  type: string
  /** the stored question, or why there is none */
  message: ChatMessage | string
  messages?: ChatMessage[]
  reply?: ChatMessage
  session_id?: string
}

/** Information lines stand between the bubbles. */
export const isInformation = ({ uid, highmode }: ChatMessage) => !Number(uid) || highmode === 8

/** Questions that send themselves when they are tapped; a kind that only bots write. */
export const candidatesOf = ({ highmode, special }: ChatMessage): string[] =>
  highmode === 10 && Array.isArray(special.value) ? special.value.map(String) : []

const face = /\[superface_([a-z]+)\]/

export function specialOfQuestion(text: string): ChatMessage['special'] {
  return face.test(text) ? { type: 'superface', value: text.replace(face, '$1') } : { type: 'normal', value: '' }
}
