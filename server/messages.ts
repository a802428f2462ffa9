/*
 * Keeps chat messages in their conversation and renders them for the members who receive them. A
 * sent message gets its id, author and time in say, joins the conversation's messages and goes
 * through announce once for each place that othersOf returns. There chatMessage builds the body
 * from that recipient's side, because names, addressing and title depend on who is looking. The
 * short preview is used twice: as the text of the pushed notice and as the simple content inside
 * the message.
 */
import type { ChatMessage, MessageSpecial } from '../src/core/conversationCache'
import type { Place } from './conversations'
import type { Data } from './data'
import type { Message } from './data/conversations'
import type { Group } from './data/groups'
import type { Member } from './data/members'
import { attachmentUrl, staticUrl } from './addresses'
import { othersOf } from './conversations'
import { findGroupMember } from './data/groups'
import { findFriendship, findMember } from './data/members'

/** The kinds of messages that are uploads. */
export const kinds = { video: 2, image: 4, voice: 5 }
/**
 * Besides supplying preview texts, the keys decide in chatMessage whether a message's text is an
 * attachment path that has to become a URL.
 */
const media: Record<number, string> = { [kinds.video]: '[视频]', [kinds.image]: '[图片]', [kinds.voice]: '[语音]' }

/** A message that is nothing but an animated face. */
const superface = /^(?:<p>)?\[superface_([a-z]+)\](?:<\/p>)?$/

/**
 * Block tags turn into spaces before the remaining tags vanish, so two paragraphs "a" and "b" give
 * "a b" and not "ab". The ampersand is decoded last: "&amp;lt;" ends as the literal "&lt;",
 * whereas decoding it first would turn it into "<".
 */
export const plainText = (html: string) => html
  .replace(/<\/?(?:p|br|div)\b[^>]*>/gi, ' ')
  .replace(/<[^>]*>/g, '')
  .replace(/&nbsp;/g, ' ')
  .replace(/&lt;/g, '<')
  .replace(/&gt;/g, '>')
  .replace(/&quot;/g, '"')
  .replace(/&#39;/g, '\'')
  .replace(/&amp;/g, '&')
  .replace(/\s+/g, ' ')
  .trim()

/** The line that stands for a message in lists and notices. */
export function preview({ highmode, message, special }: Message): string {
  if (media[highmode])
    return media[highmode]
  if (special)
    return special.simpleContent
  if (superface.test(message))
    return '[超级表情]'
  // Inline pictures are replaced first, since plainText would drop them without a trace.
  return plainText(message.replace(/<img[^>]*>/g, '[表情]'))
}

function specialOf(message: Message): MessageSpecial {
  if (message.special)
    return message.special
  // The whole message has to be the face: "[superface_smile]" yields the value "smile", while the
  // same code followed by words stays a normal message.
  const face = superface.exec(message.message)?.[1]
  return { type: face ? 'superface' : 'normal', value: face ?? '', simpleContent: preview(message) }
}

/** What a member calls another one, in a group by the name chosen for it. */
export function nameFor(data: Data, viewer: Member, member: Member, group?: Group): string {
  // An empty remark or group nickname counts as not set and falls through to the next name.
  return findFriendship(data, viewer.uid, member.uid)?.remark
    || (group && findGroupMember(group, member.uid)?.nickname)
    || member.nickname
}

/** How many have read a message; in a private chat 0 or 1. */
function countReaders(place: Place, message: Message): number {
  const uids = place.type === 'group' ? place.group.members.map(member => member.uid) : [place.me.uid, place.peer.uid]
  // The author is left out, and a member without a read mark counts as 0. With message 50 by
  // member 1 and marks of 50 for member 2 and 49 for member 3, the result is 1.
  return uids.filter(uid => uid !== message.uid && (place.conversation.sides[uid]?.read ?? 0) >= message.id).length
}

/** A message as one member gets it. */
export function chatMessage(data: Data, place: Place, message: Message): ChatMessage {
  const sender = findMember(data, message.uid)
  const isMedia = message.highmode in media
  return {
    id: message.id,
    uid: message.uid,
    touid: place.type === 'group' ? 0 : message.uid === place.me.uid ? place.cid : place.me.uid,
    gid: place.type === 'group' ? place.cid : 0,
    nickname: sender ? nameFor(data, place.me, sender, place.group) : '',
    avatar: sender?.avatar ?? staticUrl('avatars/default.svg'),
    addtime: message.addtime,
    datetime: '',
    highmode: message.highmode,
    message: isMedia ? attachmentUrl(message.message) : message.message,
    vid: message.vid ?? 0,
    poster: '',
    yuyintime: message.yuyintime ?? 0,
    at: message.at ? 1 : 0,
    quote: message.quote ?? '',
    status: 1,
    isread: countReaders(place, message),
    url: '',
    special: specialOf(message),
  }
}

export const titleOf = (data: Data, place: Place) => place.type === 'group' ? place.group.name : nameFor(data, place.me, place.peer)

/** Keeps a message and brings it to everybody else in the conversation. */
export function say(data: Data, place: Place, message: Omit<Message, 'id' | 'uid' | 'addtime'>): Message {
  const stored = { id: data.nextId(), uid: place.me.uid, addtime: Math.floor(Date.now() / 1000), ...message }
  place.conversation.messages.push(stored)
  for (const other of othersOf(data, place))
    announce(data, other, stored)
  return stored
}

/**
 * Here place is the recipient's view of the conversation, so place.me is the one who gets the push
 * and not the author.
 */
function announce(data: Data, place: Place, message: Message) {
  const raw = chatMessage(data, place, message)
  data.push(place.me.uid, {
    type: 'dialog',
    dialogtype: place.type,
    dialogid: place.cid,
    mid: message.id,
    raw,
    spct: preview(message),
    title: titleOf(data, place),
    avatar: raw.avatar,
    cover: place.group?.pic,
    nickname: raw.nickname,
    touid: place.type === 'group' ? 0 : place.me.uid,
    is_s: 0,
    is_operator: 0,
    addtime: message.addtime,
  })
}
