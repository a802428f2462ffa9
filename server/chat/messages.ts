import { and, eq, inArray, ne, sql } from 'drizzle-orm'
import type { DialogEvent } from '../../src/qamsocket/events.dto'
import type { ChatMessage, MessageSpecial } from '../../src/shared/chat'
import { kinds, voiceStates } from '../../src/shared/chat'
import { blankMessage } from '../../src/shared/chat/blankMessage'
import { mediaLabels, previewText, superfaceOf } from '../../src/shared/chat/previewText'
import { attachmentUrl, staticUrl } from '../base/addresses'
import type { Data } from '../base/database'
import { now } from '../base/dates'
import { DomainEvent } from '../base/domainEvent'
import { groupChatKey, noticeKey } from '../data/conversationKeys'
import type { Message, NewMessage, Participant } from '../data/conversations'
import { playedVoices, messages, participants } from '../data/conversations'
import type { Group } from '../data/groups'
import { findGroupMember } from '../data/groups'
import type { Member } from '../data/members'
import { findMember } from '../data/members'
import { isProvider } from '../data/providers'
import { findFriendship, friendships } from '../data/relations'
import { findOperator } from '../operators/profiles'
import type { Conversation } from './conversations'
import { withClaims } from './redpacketMessages'

/** More characters than a row of the conversation list can show. */
const MAX_PREVIEW_LENGTH = 100

/** The line that represents a message in lists and notifications. */
export function previewOf({ special, ...message }: NewMessage): string {
  return special?.simpleContent ?? previewText(message).slice(0, MAX_PREVIEW_LENGTH)
}

/** The preview for one reader, marked if the message mentions them. */
export function previewFor({ preview, at }: Pick<Message, 'preview' | 'at'>, reader: number): string {
  return at === 'all' || at.split(',').includes(String(reader)) ? `[有人@我] ${preview}` : preview
}

/**
 * The stored `special.type` of a message that its sender recalled. Phones get "revoked_by_admin" for all recalled
 * messages.
 */
export const recalledByWriter = 'revoked'

/** Shown to the sender in place of a recalled message; others read the sender's name. */
export const ownRecallText = '你撤回了一条消息'

function specialOf({ special, highmode, message, preview, uid }: Message, viewer: number): MessageSpecial {
  if (special?.type === recalledByWriter)
    return { type: 'revoked_by_admin', value: '', simpleContent: uid === viewer ? ownRecallText : preview }
  if (special)
    return { simpleContent: preview, ...special }
  if (highmode === kinds.voice)
    return { type: 'normal', value: uid === viewer ? voiceStates.played : voiceStates.unread, simpleContent: preview }
  return { ...specialOfText(message), simpleContent: preview }
}

/** Marks a text that consists of a single large emoji. */
export function specialOfText(message: string): MessageSpecial {
  const face = superfaceOf(message)
  return { type: face ? 'superface' : 'normal', value: face ?? '' }
}

/** The name that the viewer sees for a member: their own remark, the nickname in the group, or the nickname. */
export function nameFor(data: Data, viewer: Member, member: Member, gid = 0): string {
  return findFriendship(data, viewer.uid, member.uid)?.remark
    || (gid && findGroupMember(data, gid, member.uid)?.nickname)
    || member.nickname
}

export const noticeTitles: Record<string, string> = { wallet_notice: '钱包通知', task_notice: '任务通知' }

export function conversationTitle(data: Data, { type, me, peer, group }: Conversation): string {
  return group?.name ?? (peer ? nameFor(data, me, peer) : noticeTitles[type] ?? '')
}

interface Sender {
  nickname: string
  avatar: string
}

const unknownSender: Sender = { nickname: '', avatar: staticUrl('avatars/default.svg') }
/** the sender of system notices */
const siteSender: Sender = { nickname: '', avatar: staticUrl('logo.svg') }

function textFor({ uid, special, highmode, message }: Message, viewer: number): string {
  if (uid === viewer && special?.type === recalledByWriter)
    return ownRecallText
  return highmode in mediaLabels ? attachmentUrl(message) : message
}

/** The message as this participant receives it. `readers` is the number of others who have read it. */
export function chatMessage(message: Message, { type, cid, uid }: Pick<Participant, 'type' | 'cid' | 'uid'>, sender: Sender, readers: number): ChatMessage {
  return blankMessage({
    id: message.id,
    uid: message.uid,
    touid: type === 'group' ? 0 : message.uid === uid ? cid : uid,
    gid: type === 'group' ? cid : 0,
    ...sender,
    addtime: message.addtime,
    highmode: message.highmode,
    message: textFor(message, uid),
    vid: message.vid,
    poster: message.poster && attachmentUrl(message.poster),
    yuyintime: message.yuyintime,
    at: message.at ? 1 : 0,
    quote: message.quote,
    quotemid: message.quotemid,
    isread: readers,
    special: specialOf(message, uid),
  })
}

/** Marks the voice messages that the member has played on any phone. */
function withPlayedVoices(data: Data, uid: number, list: ChatMessage[]): ChatMessage[] {
  const voices = list.filter(message => message.highmode === kinds.voice && message.uid !== uid).map(({ id }) => Number(id))
  if (!voices.length)
    return list
  const played = new Set(data.db.select({ mid: playedVoices.mid }).from(playedVoices).where(and(eq(playedVoices.uid, uid), inArray(playedVoices.mid, voices))).all().map(({ mid }) => mid))
  return list.map(message => played.has(Number(message.id)) ? { ...message, special: { ...message.special, value: voiceStates.played } } : message)
}

export function chatMessages(data: Data, { me, key, participant, group }: Conversation, list: Message[]): ChatMessage[] {
  const reads = data.db.select({ uid: participants.uid, read: participants.read }).from(participants).where(eq(participants.key, key)).all()
  const senders = new Map([...new Set(list.map(({ uid }) => uid))].map((uid) => {
    const member = findMember(data, uid)
    return [uid, member ? { nickname: nameFor(data, me, member, group?.id), avatar: member.avatar } : uid ? unknownSender : siteSender]
  }))
  return withClaims(data, me.uid, withPlayedVoices(data, me.uid, list.map((message) => {
    const readers = reads.filter(({ uid, read }) => uid !== message.uid && read >= message.id).length
    return chatMessage(message, participant, senders.get(message.uid) ?? unknownSender, readers)
  })))
}

const newMessage = (uid: number, content: NewMessage) => ({ ...content, uid, addtime: now(), preview: previewOf(content) })

/** Stores a message without a conversation: the member picks the receivers afterwards. */
export const prepareMessage = (data: Data, { uid }: Member, content: NewMessage): Message => data.add(messages, { ...newMessage(uid, content), key: '' })

/** The conversation that a message is sent to, and its sender `me`. */
type MessageTarget = Pick<Conversation, 'key' | 'cid' | 'peer' | 'group'> & {
  me: Sender & { uid: number }
  /** uids of those who are notified; everybody if absent */
  recipients?: number[]
}

function storeMessage(data: Data, target: MessageTarget, content: NewMessage): Message {
  const message = data.add(messages, { ...newMessage(target.me.uid, content), key: target.key })
  ensureParticipants(data, target, message.id - 1)
  return message
}

/** Adds a message without notifying anybody or raising unread counts. */
export function sendSilently(data: Data, target: MessageTarget, content: NewMessage) {
  data.transaction(() => {
    const { id } = storeMessage(data, target, content)
    data.db.update(participants).set({ last: id, read: sql`iif(${participants.read} >= ${participants.last}, ${id}, ${participants.read})` }).where(eq(participants.key, target.key)).run()
  })
}

/** Emitted for every message that a member sends, e.g. for auto-replies and moderation. */
export const messageSent = new DomainEvent<{ target: MessageTarget, message: Message }>({ ignoresAutomation: true })

/**
 * Stores a message, raises the others' unread counts and pushes it to them. `event` adds fields to the pushed event.
 */
export function sendMessage(data: Data, target: MessageTarget, content: NewMessage, event: Partial<DialogEvent> = {}): Message {
  return data.transaction(() => {
    const { key, me, recipients } = target
    const message = storeMessage(data, target, content)
    const isAddressed = and(eq(participants.key, key), recipients && inArray(participants.uid, [me.uid, ...recipients]))
    data.db.update(participants).set({ last: message.id, unread: sql`${participants.unread} + (${participants.uid} <> ${me.uid})` }).where(isAddressed).run()
    pushToOthers(data, target, message, event)
    if (me.uid && message.highmode !== kinds.system)
      messageSent.emit(data, { target, message })
    return message
  })
}

/** Sends a system message to all members of a group. */
export function sendSystemMessage(data: Data, group: Group, text: string, event: Partial<DialogEvent> = {}) {
  sendMessage(data, { me: { uid: 0, ...unknownSender }, key: groupChatKey(group.id), cid: group.id, group }, { highmode: kinds.system, message: text }, event)
}

/** Sends a system notice to one member. */
export function notify(data: Data, uid: number, type: 'wallet_notice' | 'task_notice', content: NewMessage) {
  const key = noticeKey(type, uid)
  data.db.insert(participants).values({ key, type, uid, cid: 0 }).onConflictDoNothing().run()
  sendMessage(data, { me: { uid: 0, ...unknownSender }, key, cid: 0 }, content, { title: noticeTitles[type] })
}

/** Adds missing participants. For them, older messages up to `read` don't count as unread. */
function ensureParticipants(data: Data, { key, me, peer, cid }: MessageTarget, read: number) {
  if (peer)
    data.db.insert(participants).values([me, peer].map(({ uid }) => ({ key, type: 'normal' as const, uid, cid: uid === me.uid ? peer.uid : me.uid, read }))).onConflictDoNothing().run()
  else
    data.db.run(sql`INSERT OR IGNORE INTO sides (key, uid, type, cid, read) SELECT ${key}, uid, 'group', gid, ${read} FROM group_members WHERE gid = ${cid}`)
}

function pushToOthers(data: Data, { me, key, group, recipients }: MessageTarget, message: Message, event: Partial<DialogEvent>) {
  const renamed = data.db.select().from(friendships).where(and(eq(friendships.fuid, me.uid), ne(friendships.remark, ''))).all()
  const remarks = new Map(renamed.map(({ uid, remark }) => [uid, remark]))
  const is_s = Number(!group && isProvider(data, me.uid))
  const is_operator = Number(!group && findOperator(data, me.uid) !== undefined)
  const defaultName = (group && findGroupMember(data, group.id, me.uid)?.nickname) || me.nickname
  for (const participant of data.rows(participants, { key }).filter(({ uid }) => uid !== me.uid && (recipients?.includes(uid) ?? true))) {
    const nickname = remarks.get(participant.uid) ?? defaultName
    data.push(participant.uid, {
      type: 'dialog',
      dialogtype: participant.type,
      dialogid: participant.cid,
      mid: message.id,
      raw: chatMessage(message, participant, { nickname, avatar: me.avatar }, 0),
      spct: previewFor(message, participant.uid),
      title: group?.name ?? nickname,
      avatar: me.avatar,
      cover: group?.pic,
      nickname,
      touid: group ? 0 : participant.uid,
      is_s,
      is_operator,
      addtime: message.addtime,
      ...event,
    })
  }
}
