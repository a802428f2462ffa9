import { cachereadsync, cachesetsync } from '@/core/cache'
import { type ChatMessage, type MessageSpecial, kinds } from '@/core/chat'
import { type ConversationCache, conversationCacheKey } from '@/core/conversationCache'
import { parseRecord } from '@/core/records'
import type { MessageUpdate } from './events'

/** The state of a request for a member's phone or WeChat number. */
export interface ContactExchangeValue {
  /** "phone" or "wechat" */
  exchange_type: string
  message: string
  requester_uid: number
  requester_name: string
  /** "accept" or "reject" once answered */
  action: string
  /** "pending", "accepted" or "rejected" */
  status: string
  contact_info: string
  requester_contact_info: string
  receiver_contact_info: string
}

/** Request and reply. */
export function isContactExchange(message?: Pick<ChatMessage, 'highmode'>): boolean {
  return ([kinds.exchangeRequest, kinds.exchangeReply] as number[]).includes(Number(message?.highmode))
}

function statusOf(action: string) {
  if (!action)
    return 'pending'
  return action === 'accept' ? 'accepted' : 'rejected'
}

/** The card that the message's JSON body describes; undefined for a body without a type. */
function contactExchangeSpecial(body: unknown): MessageSpecial & { value: ContactExchangeValue } | undefined {
  const { type, ...fields } = parseRecord(body) ?? {}
  if (typeof type !== 'string' || !type)
    return undefined
  const text = (name: keyof ContactExchangeValue) => String(fields[name] || '')
  const action = text('action')
  return {
    type,
    value: {
      exchange_type: text('exchange_type') || 'phone',
      message: text('message'),
      requester_uid: Number(fields.requester_uid) || 0,
      requester_name: text('requester_name'),
      action,
      status: text('status') || statusOf(action),
      contact_info: text('contact_info'),
      requester_contact_info: text('requester_contact_info'),
      receiver_contact_info: text('receiver_contact_info'),
    },
  }
}

/** The message with its card read from its body; whoever wrote it may not name the page that a tap opens. */
export function withCard(message: ChatMessage): ChatMessage {
  const special = contactExchangeSpecial(message.message)
  return { ...message, url: '', special: special ? { ...message.special, ...special } : message.special }
}

/** The server's copy has no names or pictures of its own where they are known already. */
export function withSenderOf(old: ChatMessage, raw: ChatMessage): ChatMessage {
  return {
    ...raw,
    avatar: raw.avatar || old.avatar,
    nickname: raw.nickname || old.nickname,
    uid: raw.uid || old.uid,
    touid: raw.touid || old.touid,
  }
}

/** Puts a changed contact exchange into the phone's copy of its conversation. */
export function patchConversation({ dialogtype, dialogid, mid, raw }: MessageUpdate): void {
  if (!raw)
    return
  const key = conversationCacheKey(dialogtype, dialogid)
  const cached = cachereadsync<ConversationCache>(key)
  if (!cached) {
    const id = raw.id || mid
    cachesetsync(key, { lastid: id, firstid: id, message: [withCard(raw)], title: '', hasRemain: false, postApi: '' })
    return
  }
  const old = cached.message?.find(message => String(message.id) === String(mid))
  if (!old)
    return
  const messages = cached.message.map(message => message === old ? withCard(withSenderOf(old, raw)) : message)
  cachesetsync(key, { ...cached, message: messages, lastid: messages.at(-1)?.id ?? 0 })
}
