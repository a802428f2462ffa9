import { type ChatMessage, type DialogType, kinds } from '@/core/chat'
import { emitInTabs } from '@/core/tabs'
import { emit } from '@/platform/events'
import { htmlToPlainText } from '@/utils/chat/chatText'
import { formatRedpacketSimpleContent, isRedpacketUnclaimed } from '@/utils/chat/redpacketPreview'
import type { ConversationRecord } from './types'

const media: Record<number, string> = { [kinds.voice]: '[语音]', [kinds.image]: '[图片]', [kinds.video]: '[视频]' }

/** The animated face that a message is, if it is nothing else. */
export function superfaceOf(message: string): string | undefined {
  return /^(?:<p>)?\[superface_([a-z]+)\](?:<\/p>)?$/.exec(message)?.[1]
}

/** The line that stands for a message in the conversation list. */
export function previewText({ highmode, message }: Pick<ChatMessage, 'highmode' | 'message'>): string {
  if (media[highmode])
    return media[highmode]
  if (superfaceOf(message))
    return '[超级表情]'
  const faces = message.replace(/<img[^>]*(?:layim-chat-face|images\/face)[^>]*>|\[face_\w+\]/g, '[表情]')
  return htmlToPlainText(faces).replace(/\s+/g, ' ')
}

/** A conversation, with what the list of conversations shows of it. */
export interface PostPlace {
  type: DialogType
  cid: number
  title: string
  avatar: string
}

export function postPlace({ chatid, type, data }: ConversationRecord): PostPlace {
  const avatar = (type === 'group' ? data.group.pic : data.member?.avatar) ?? ''
  return { type, cid: chatid, title: data.title, avatar }
}

/** Tells the conversation list what was said last, in every tab. */
export function announcePost({ type, cid, title, avatar }: PostPlace, spct: string, more: { redpacketUnclaimed?: boolean, raw?: ChatMessage } = {}) {
  emitInTabs('DialogPost', { type, cid, title, avatar, spct, ...more })
}

/** The same for a message that has arrived. */
export function emitDialogPostPreview(chat: ConversationRecord, message: ChatMessage) {
  const { special } = message
  if (!special)
    return
  const isRedpacket = special.type === 'redpacket'
  const spct = isRedpacket ? formatRedpacketSimpleContent(special) : special.simpleContent || previewText(message)
  emit('DialogPost', { ...postPlace(chat), spct, raw: message, ...isRedpacket && { redpacketUnclaimed: isRedpacketUnclaimed(special) } })
}
