/*
 * Turns a member's favourites into list rows, detail pages and messages that can be sent on. A
 * favourite holds only a type and an id: for "album" the id belongs to a moment, for other types
 * to a chat message. Each exported function splits on that first, and messages then pass through
 * savedMessage, which checks that the member may still see them. The content is looked up at the
 * time of the call, so it can have vanished since it was saved. The list and the detail page then
 * show a placeholder, while sending a vanished message is refused.
 */
import type { CollectionDetail, CollectionItem, CollectionKind } from '../../src/page-member/collection/collection.dto'
import { kinds } from '../../src/shared/chat'
import { isEachForwardable, isRecalled } from '../../src/shared/chat/forwardRules'
import type { Data } from '../base/database'
import { timeText } from '../base/dates'
import type { Collection } from '../data/collections'
import type { Message } from '../data/conversations'
import { messages, participants } from '../data/conversations'
import { findGroup } from '../data/groups'
import type { Member } from '../data/members'
import { findMember } from '../data/members'
import { momentCard } from '../moments/momentCard'
import { findMoment, momentRecord } from '../moments/moments'
import type { Call } from '../routing'
import { Refusal, text } from '../routing'
import { plainText } from './chatHtml'
import { copyOf } from './forwarding'
import { chatMessage, nameFor } from './messages'

/**
 * Message kinds without an entry give undefined here, so the lookups below fall back to "text".
 */
const messageKinds: Record<number, CollectionKind> = {
  [kinds.video]: 'video',
  [kinds.image]: 'image',
  [kinds.voice]: 'audio',
  [kinds.location]: 'location',
  [kinds.transfer]: 'transfer',
  [kinds.redpacket]: 'redpacket',
  [kinds.linkCard]: 'html',
  [kinds.forwardBundle]: 'html',
}

/**
 * The Record type makes the compiler ask for an icon whenever a kind is added.
 */
const icons: Record<CollectionKind, string> = {
  html: 'cuIcon-link',
  text: 'i-ri-file-text-line',
  video: 'cuIcon-video',
  image: 'cuIcon-pic',
  album: 'cuIcon-discover',
  location: 'cuIcon-location',
  audio: 'i-ri-mic-line',
  transfer: 'i-ri-wallet-3-line',
  redpacket: 'cuIcon-redpacket',
}

/** The favourite message, unless it was recalled or the member has left the conversation. */
function savedMessage(data: Data, me: Member, id: number) {
  const message = data.find(messages, { id })
  // Looked up by conversation and member, so knowing a message's id isn't enough to read it.
  const participant = message && data.find(participants, { key: message.key, uid: me.uid })
  return participant && !isRecalled(message) ? { message, participant } : undefined
}

/**
 * A member who is no longer found gives empty texts, so the favourite can still be shown. A gid of
 * 0 stands for a chat outside groups.
 */
function senderOf(data: Data, me: Member, uid: number, gid = 0) {
  const member = findMember(data, uid)
  return { nickname: member ? nameFor(data, me, member, gid) : '', avatar: member?.avatar ?? '' }
}

/** The preview of every shared moment is "[动态]", so its title is added. */
function remarkOf({ preview, special }: Message): string {
  const title = text((special?.value as { title?: unknown } | undefined)?.title)
  // A preview "[动态]" with the title "北山" becomes "[动态] 北山", while "[位置]北山" already contains its
  // title and stays as it is.
  return title && !preview.includes(title) ? `${preview} ${title}` : preview
}

export function collectionItem(data: Data, me: Member, { id, type, aid, name, addtime }: Collection): CollectionItem {
  // This type hides the favourite's own one on purpose of the placeholder: a vanished message is
  // listed as "text" with the matching icon, whatever was saved.
  const item = (type: CollectionKind, remark: string, comefrom: string): CollectionItem =>
    ({ id, type, icon: icons[type], remark, comefrom, name, datetime: timeText(addtime) })

  if (type === 'album') {
    const moment = findMoment(data, me, aid)
    // A moment whose content is only "<p><br></p>" has an empty plain text, so the row names its
    // video or pictures instead.
    return moment
      ? item('album', plainText(moment.content) || (moment.vid ? '[视频]' : '[图片]'), senderOf(data, me, moment.uid).nickname)
      : item('album', '该动态已被删除', '动态')
  }
  const saved = savedMessage(data, me, aid)
  if (!saved)
    return item('text', '该聊天记录已被删除', '聊天')
  const { message, participant } = saved
  // A favourite from a group is listed under the group's name, others under the name of the
  // sender.
  const group = participant.type === 'group' ? findGroup(data, participant.cid) : undefined
  return item(messageKinds[message.highmode] ?? 'text', remarkOf(message), group?.name ?? senderOf(data, me, message.uid).nickname)
}

export function collectionDetail(data: Data, me: Member, { id, type, aid, name, addtime }: Collection): CollectionDetail {
  const common = { id, name, datetime: timeText(addtime) }
  if (type === 'album') {
    const moment = findMoment(data, me, aid)
    // An id of 0 tells the page that the moment is gone. The type and address stay those of an
    // album.
    const source = moment ? { ...momentRecord(data, me, moment), views: moment.views } : { id: 0 }
    return { ...common, type, basic: 'album', url: `album/detail?aid=${aid}`, source }
  }
  const saved = savedMessage(data, me, aid)
  if (!saved)
    return { ...common, type: 'text', basic: 'message', url: '', source: { id: 0 } }
  const { message, participant } = saved
  const gid = participant.type === 'group' ? participant.cid : 0
  return {
    ...common,
    type: messageKinds[message.highmode] as Exclude<CollectionKind, 'album'> | undefined ?? 'text',
    basic: 'message',
    url: `dialog/index?cid=${participant.cid}&type=${participant.type}`,
    source: { ...chatMessage(message, participant, senderOf(data, me, message.uid, gid), 0), chatid: participant.cid },
  }
}

/** The message that sends a favourite to a conversation. */
export function copiedMessage(call: Call, me: Member, { type, aid }: Collection) {
  // The id goes into a copy of the call, so the parameters of the actual request stay unchanged.
  if (type === 'album')
    return momentCard({ ...call, params: { albumId: aid } })
  const saved = savedMessage(call.data, me, aid)
  if (!saved)
    throw new Refusal('该聊天记录已被删除')
  // Being allowed to read a message isn't enough: some that can be kept as favourites can't be
  // passed on.
  if (!isEachForwardable(saved.message))
    throw new Refusal('该消息不支持转发')
  return copyOf(saved.message)
}
