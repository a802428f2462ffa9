/*
 * Builds the `DialogPost` event from a conversation and a message. One emitter takes a finished
 * place and text, the other derives both from the message, so listeners get the same basic fields
 * from either.
 */
import { emitInTabs } from '@/core/browserTabs'
import type { PostPlace } from '@/core/outbox'
import { emit } from '@/platform/events'
import type { ChatMessage } from '@/shared/chat'
import { previewText } from '@/shared/chat/previewText'
import { formatRedpacketSimpleContent, isRedpacketUnclaimed } from '@/utils/chat/redpacketPreview'
import type { ConversationRecord } from './types'

export function postPlace({ chatid, type, data }: ConversationRecord): PostPlace {
  // A private conversation may have no member loaded; the avatar is then an empty string.
  const avatar = (type === 'group' ? data.group.pic : data.member?.avatar) ?? ''
  return { type, cid: chatid, title: data.title, avatar }
}

/** Updates the preview in the conversation list, in every tab. */
export function announcePost({ type, cid, title, avatar }: PostPlace, spct: string, more: { redpacketUnclaimed?: boolean, raw?: ChatMessage } = {}) {
  emitInTabs('DialogPost', { type, cid, title, avatar, spct, ...more })
}

/** Updates the preview for a received message. */
export function emitDialogPostPreview(chat: ConversationRecord, message: ChatMessage) {
  const { special } = message
  // A message without `special` emits nothing, so its preview stays as it was.
  if (!special)
    return
  const isRedpacket = special.type === 'redpacket'
  const spct = isRedpacket ? formatRedpacketSimpleContent(special) : special.simpleContent || previewText(message)
  // The flag is left out, not false, for messages other than red packets.
  emit('DialogPost', { ...postPlace(chat), spct, raw: message, ...isRedpacket && { redpacketUnclaimed: isRedpacketUnclaimed(special) } })
}
