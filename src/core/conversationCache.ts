import { storage } from '@/platform/storage'
import { keepOnReload } from './keptKeys'

export interface MessageSpecial {
  /** "normal" for plain kinds */
  type: string
  value: unknown
  /** the drawn text of a red packet */
  simpleContent?: string
  /** upload progress of a video in percent */
  progress?: number
}

export interface ChatMessage {
  /** "temp…" while the message is being sent */
  id: number | string
  /** 0 marks a system line */
  uid: number
  touid: number
  /** the group, 0 in a private chat */
  gid: number
  nickname: string
  /** the sender's address at an outside account, or the uid */
  openid?: number | string
  avatar: string
  /** seconds; 0 while the message is being sent */
  addtime: number
  dateline?: number
  datetime: string
  /** the kind of the message */
  highmode: number
  /** HTML text, a media address or the JSON text of a card */
  message: string
  /** the recording of this phone */
  mediaid?: string
  /** the stored video, 0 until it is uploaded */
  vid: number
  poster: string
  /** seconds */
  yuyintime: number
  /** mentioned uids joined by ",", or "all"; empty or 0 without mentions */
  at: number | string
  /** the quoted line: name, "：" and text */
  quote?: string
  subtitle?: string
  /** 1 sent, 0 sending, -1 failed */
  status: number
  /** number of readers in a group; 0 or 1 in a private chat */
  isread: number
  /** opened by a tap on a text; written by whoever sent the message */
  url: string
  /** 1 while the sender may still take the message back */
  cancel?: number
  warned?: number
  uniacid?: number
  special: MessageSpecial
}

/** The phone's copy of one conversation, kept through the core's cache. */
export interface ConversationCache {
  /** id of the last message, 0 when there is none */
  lastid: number | string
  firstid: number | string
  /** oldest first */
  message: ChatMessage[]
  title: string
  /** the safety reminder has been shown in this conversation */
  hasRemain: boolean
  /** the routes that the conversation works with */
  postApi: Record<string, string> | string
}

export function conversationCacheKey(type: string, cid: number | string) {
  return `${type}_${cid}`
}

const draftPrefix = 'MessageTemp'

/** Where a text waits that its member hasn't sent yet. */
export function draftKey(type: string, cid: number | string) {
  return `${draftPrefix}${type}${cid}`
}

/** Only this phone knows a message that didn't get through. */
function holdsUnsent(key: string) {
  const cache = /^(?:normal|group)_\d/.test(key) ? storage.get<ConversationCache>(key) : undefined
  return cache?.message?.some(message => Number(message.status) !== 1 && String(message.id).startsWith('temp')) ?? false
}

keepOnReload(key => key.startsWith(draftPrefix) || holdsUnsent(key))
