import type { ChatMessage, MessageSpecial } from '../../src/shared/chat'
import type { DialogEvent } from '../../src/qamsocket/events.dto'
import type { Data } from '../base/database'
import type { Message, NewMessage, Side } from '../data/conversations'
import type { Group } from '../data/groups'
import type { Member } from '../data/members'
import type { Place } from './conversations'
import { and, eq, inArray, ne, sql } from 'drizzle-orm'
import { kinds, voiceStates } from '../../src/shared/chat'
import { blankMessage } from '../../src/shared/chat/blankMessage'
import { media, previewText, superfaceOf } from '../../src/shared/chat/previewText'
import { attachmentUrl, staticUrl } from '../base/addresses'
import { now } from '../base/dates'
import { DomainEvent } from '../base/domainEvent'
import { heardVoices, messages, sides } from '../data/conversations'
import { findGroupMember } from '../data/groups'
import { groupChatKey, noticeKey } from '../data/conversationKeys'
import { findMember } from '../data/members'
import { withClaims } from './redpacketMessages'
import { isProvider } from '../data/providers'
import { findFriendship, friendships } from '../data/relations'
import { findOperator } from '../operators/profiles'

/** More than a row of a list can show; a member may have thousands of rows. */
const LONGEST_PREVIEW = 100

export const plainText = (html: string) => html
  .replace(/<\/?(?:p|br|div)\b[^<>]*>/gi, ' ')
  .replace(/<[^<>]*>/g, '')
  .replace(/&nbsp;/g, ' ')
  .replace(/&lt;/g, '<')
  .replace(/&gt;/g, '>')
  .replace(/&quot;/g, '"')
  .replace(/&#39;/g, '\'')
  .replace(/&amp;/g, '&')
  .replace(/\s+/g, ' ')
  .trim()

/** The line that stands for a message in lists and notices. */
export function previewOf({ special, ...message }: NewMessage): string {
  return special?.simpleContent ?? previewText(message).slice(0, LONGEST_PREVIEW)
}

/** The same for somebody whom the message may call. */
export function previewFor({ preview, at }: Pick<Message, 'preview' | 'at'>, reader: number): string {
  return at === 'all' || at.split(',').includes(String(reader)) ? `[有人@我] ${preview}` : preview
}

/** How the line of a message that its own writer took back is marked; others get it as any line of this sort. */
export const recalledByWriter = 'revoked'

/** What its writer reads in the place of a message taken back; the others read a name. */
export const ownRecall = '你撤回了一条消息'

function specialOf({ special, highmode, message, preview, uid }: Message, viewer: number): MessageSpecial {
  if (special?.type === recalledByWriter)
    return { type: 'revoked_by_admin', value: '', simpleContent: uid === viewer ? ownRecall : preview }
  if (special)
    return { simpleContent: preview, ...special }
  if (highmode === kinds.voice)
    return { type: 'normal', value: uid === viewer ? voiceStates.played : voiceStates.unread, simpleContent: preview }
  return { ...specialOfText(message), simpleContent: preview }
}

/** A message may be nothing but a large face. */
export function specialOfText(message: string): MessageSpecial {
  const face = superfaceOf(message)
  return { type: face ? 'superface' : 'normal', value: face ?? '' }
}

/** What a member calls another one, in a group by the name chosen for it. */
export function nameFor(data: Data, viewer: Member, member: Member, gid = 0): string {
  return findFriendship(data, viewer.uid, member.uid)?.remark
    || (gid && findGroupMember(data, gid, member.uid)?.nickname)
    || member.nickname
}

export const noticeTitles: Record<string, string> = { wallet_notice: '钱包通知', task_notice: '任务通知' }

export function titleOf(data: Data, { type, me, peer, group }: Place): string {
  return group?.name ?? (peer ? nameFor(data, me, peer) : noticeTitles[type] ?? '')
}

interface Sender {
  nickname: string
  avatar: string
}

const nobody: Sender = { nickname: '', avatar: staticUrl('avatars/default.svg') }
/** who sends notices */
const site: Sender = { nickname: '', avatar: staticUrl('logo.svg') }

function textFor({ uid, special, highmode, message }: Message, viewer: number): string {
  if (uid === viewer && special?.type === recalledByWriter)
    return ownRecall
  return highmode in media ? attachmentUrl(message) : message
}

/** A message as the member gets it whose side of the conversation this is. */
export function chatMessage(message: Message, { type, cid, uid }: Pick<Side, 'type' | 'cid' | 'uid'>, sender: Sender, readers: number): ChatMessage {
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

/** What the member has listened to, on whichever phone. */
function withHeard(data: Data, uid: number, list: ChatMessage[]): ChatMessage[] {
  const voices = list.filter(message => message.highmode === kinds.voice && message.uid !== uid).map(({ id }) => Number(id))
  if (!voices.length)
    return list
  const heard = new Set(data.db.select({ mid: heardVoices.mid }).from(heardVoices).where(and(eq(heardVoices.uid, uid), inArray(heardVoices.mid, voices))).all().map(({ mid }) => mid))
  return list.map(message => heard.has(Number(message.id)) ? { ...message, special: { ...message.special, value: voiceStates.played } } : message)
}

export function chatMessages(data: Data, { me, key, side, group }: Place, list: Message[]): ChatMessage[] {
  const reads = data.db.select({ uid: sides.uid, read: sides.read }).from(sides).where(eq(sides.key, key)).all()
  const senders = new Map([...new Set(list.map(({ uid }) => uid))].map((uid) => {
    const member = findMember(data, uid)
    return [uid, member ? { nickname: nameFor(data, me, member, group?.id), avatar: member.avatar } : uid ? nobody : site]
  }))
  return withClaims(data, me.uid, withHeard(data, me.uid, list.map((message) => {
    const readers = reads.filter(({ uid, read }) => uid !== message.uid && read >= message.id).length
    return chatMessage(message, side, senders.get(message.uid) ?? nobody, readers)
  })))
}

const newMessage = (uid: number, given: NewMessage) => ({ ...given, uid, addtime: now(), preview: previewOf(given) })

/** A message of no conversation yet: its writer chooses where it goes. */
export const prepare = (data: Data, { uid }: Member, given: NewMessage): Message => data.add(messages, { ...newMessage(uid, given), key: '' })

/** Where a message belongs, and who says it. */
type Speech = Pick<Place, 'key' | 'cid' | 'peer' | 'group'> & {
  me: Sender & { uid: number }
  /** uids, when it concerns only some of the others */
  listeners?: number[]
}

function keep(data: Data, place: Speech, given: NewMessage): Message {
  const message = data.add(messages, { ...newMessage(place.me.uid, given), key: place.key })
  openSides(data, place, message.id - 1)
  return message
}

/** Keeps a message that is no news to anybody: who had read everything has read it, too. */
export function note(data: Data, place: Speech, given: NewMessage) {
  data.transaction(() => {
    const { id } = keep(data, place, given)
    data.db.update(sides).set({ last: id, read: sql`iif(${sides.read} >= ${sides.last}, ${id}, ${sides.read})` }).where(eq(sides.key, place.key)).run()
  })
}

/** What somebody has written, for assistants that answer. */
export const said = new DomainEvent<{ place: Speech, message: Message }>({ ignoresAutomation: true })

/** Keeps a message, counts it for everybody else in the conversation and brings it to them, with what `event` adds. */
export function say(data: Data, place: Speech, given: NewMessage, event: Partial<DialogEvent> = {}): Message {
  return data.transaction(() => {
    const { key, me, listeners } = place
    const message = keep(data, place, given)
    const concerned = and(eq(sides.key, key), listeners && inArray(sides.uid, [me.uid, ...listeners]))
    data.db.update(sides).set({ last: message.id, unread: sql`${sides.unread} + (${sides.uid} <> ${me.uid})` }).where(concerned).run()
    announce(data, place, message, event)
    if (me.uid && message.highmode !== kinds.system)
      said.emit(data, { place, message })
    return message
  })
}

/** A line of the system, which everybody in the group gets. */
export function tellGroup(data: Data, group: Group, line: string, event: Partial<DialogEvent> = {}) {
  say(data, { me: { uid: 0, ...nobody }, key: groupChatKey(group.id), cid: group.id, group }, { highmode: kinds.system, message: line }, event)
}

/** What the system tells one member. */
export function notify(data: Data, uid: number, type: 'wallet_notice' | 'task_notice', given: NewMessage) {
  const key = noticeKey(type, uid)
  data.db.insert(sides).values({ key, type, uid, cid: 0 }).onConflictDoNothing().run()
  say(data, { me: { uid: 0, ...nobody }, key, cid: 0 }, given, { title: noticeTitles[type] })
}

/** Whoever has no side yet, being new here, hasn't left anything unread. */
function openSides(data: Data, { key, me, peer, cid }: Speech, read: number) {
  if (peer)
    data.db.insert(sides).values([me, peer].map(({ uid }) => ({ key, type: 'normal' as const, uid, cid: uid === me.uid ? peer.uid : me.uid, read }))).onConflictDoNothing().run()
  else
    data.db.run(sql`INSERT OR IGNORE INTO sides (key, uid, type, cid, read) SELECT ${key}, uid, 'group', gid, ${read} FROM group_members WHERE gid = ${cid}`)
}

function announce(data: Data, { me, key, group, listeners }: Speech, message: Message, event: Partial<DialogEvent>) {
  const named = data.db.select().from(friendships).where(and(eq(friendships.fuid, me.uid), ne(friendships.remark, ''))).all()
  const remarks = new Map(named.map(({ uid, remark }) => [uid, remark]))
  const is_s = Number(!group && isProvider(data, me.uid))
  const is_operator = Number(!group && findOperator(data, me.uid) !== undefined)
  const usual = (group && findGroupMember(data, group.id, me.uid)?.nickname) || me.nickname
  for (const side of data.rows(sides, { key }).filter(({ uid }) => uid !== me.uid && (listeners?.includes(uid) ?? true))) {
    const nickname = remarks.get(side.uid) ?? usual
    data.push(side.uid, {
      type: 'dialog',
      dialogtype: side.type,
      dialogid: side.cid,
      mid: message.id,
      raw: chatMessage(message, side, { nickname, avatar: me.avatar }, 0),
      spct: previewFor(message, side.uid),
      title: group?.name ?? nickname,
      avatar: me.avatar,
      cover: group?.pic,
      nickname,
      touid: group ? 0 : side.uid,
      is_s,
      is_operator,
      addtime: message.addtime,
      ...event,
    })
  }
}
