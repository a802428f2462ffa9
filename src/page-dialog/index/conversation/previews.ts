import { type ChatMessage, kinds } from '@/core/chat'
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

/** Tells the conversation list what was said last. */
export function announcePost({ chatid, type, data }: ConversationRecord, spct: string, redpacketUnclaimed?: boolean, raw?: ChatMessage) {
  const avatar = (type === 'group' ? data.group.pic : data.member?.avatar) ?? ''
  emit('DialogPost', { cid: chatid, type, spct, avatar, title: data.title, raw, ...redpacketUnclaimed !== undefined && { redpacketUnclaimed } })
}

/** The same for a message that has arrived. */
export function emitDialogPostPreview(chat: ConversationRecord, message: ChatMessage) {
  const { special } = message
  if (!special)
    return
  if (special.type === 'redpacket')
    announcePost(chat, formatRedpacketSimpleContent(special), isRedpacketUnclaimed(special), message)
  else
    announcePost(chat, special.simpleContent || previewText(message), undefined, message)
}
