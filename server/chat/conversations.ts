import type { Data } from '../base/database'
import type { Message, Side } from '../data/conversations'
import type { Group } from '../data/groups'
import type { Member } from '../data/members'
import type { Call } from '../routing'
import { and, count, desc, eq, gt, gte, inArray, lt, lte, ne, sql } from 'drizzle-orm'
import { kinds } from '../../src/shared/chat'
import { formatMuteUntilText } from '../../src/shared/groups/mutes'
import { buildMuteText, isWithinSchedule } from '../../src/shared/groups/muteSchedule'
import { startOfDay } from '../base/dates'
import { deletions, heardVoices, messages, sides } from '../data/conversations'
import { findGroup, findGroupMember, isKeptApart, isManager } from '../data/groups'
import { groupChatKey, noticeKey, privateChatKey } from '../data/conversationKeys'
import { findMember, memberSettingsOf } from '../data/members'
import { findFriendship, hasBlocked } from '../data/relations'
import { Refusal, signedIn, text, whole } from '../routing'

/** A conversation as one of its members has it: a private chat has a peer, a group chat a group, notices have neither. */
export type Place = { me: Member, cid: number, key: string, side: Side }
  & ({ type: 'normal', peer: Member, group?: undefined } | { type: 'group', group: Group, peer?: undefined } | { type: 'wallet_notice' | 'task_notice', group?: undefined, peer?: undefined })

/** The one way into a conversation: only who takes part gets in. */
export function enter(data: Data, me: Member, type: 'normal', cid: number): Place & { type: 'normal' }
export function enter(data: Data, me: Member, type: string, cid: number): Place
export function enter(data: Data, me: Member, type: string, cid: number): Place {
  if (type === 'normal')
    return enterPrivate(data, me, cid)
  if (type === 'group')
    return enterGroup(data, me, cid)
  if (type === 'wallet_notice' || type === 'task_notice') {
    const place = { me, type, cid: 0, key: noticeKey(type, me.uid) } as const
    return { ...place, side: sideOf(data, place) }
  }
  throw new Refusal('该功能暂未开放', { redirect: 'back' })
}

function enterPrivate(data: Data, me: Member, cid: number): Place & { type: 'normal' } {
  const peer = findMember(data, cid)
  if (!peer || peer.uid === me.uid)
    throw new Refusal('用户不存在', { redirect: 'back' })
  const place = { me, type: 'normal', cid, key: privateChatKey(me.uid, cid) } as const
  return { ...place, peer, side: sideOf(data, place) }
}

function enterGroup(data: Data, me: Member, cid: number): Place {
  const group = findGroup(data, cid)
  if (!group)
    throw new Refusal('群组不存在', { redirect: 'back' })
  if (!findGroupMember(data, cid, me.uid))
    throw new Refusal('您还不是该群成员', { redirect: 'back' })
  const place = { me, type: 'group', cid, key: groupChatKey(cid) } as const
  return { ...place, group, side: sideOf(data, place) }
}

/** The conversation that a call names. */
export function placeOf(call: Call): Place {
  const { cid, dialogtype, type } = call.params
  return enter(call.data, signedIn(call), text(dialogtype) || text(type) || 'normal', whole(cid))
}

type Spot = Pick<Place, 'me' | 'type' | 'cid' | 'key'>

function sideOf(data: Data, { me: { uid }, type, cid, key }: Spot): Side {
  return data.find(sides, { key, uid })
    ?? { key, uid, type, cid, last: 0, unread: 0, read: 0, removed: 0, cleared: 0, pinned: false, muted: false }
}

export function changeSide(data: Data, { me: { uid }, type, cid, key }: Spot, changes: Partial<Side>) {
  data.db.insert(sides).values({ key, uid, type, cid, ...changes }).onConflictDoUpdate({ target: [sides.key, sides.uid], set: changes }).run()
}

const isLeftTo = (uid: number) => sql`NOT EXISTS (SELECT 1 FROM ${deletions} WHERE ${deletions.uid} = ${uid} AND ${deletions.mid} = ${messages.id})`

/** What the member has deleted stays away. */
const after = ({ key, side, me }: Place, id: number) => and(eq(messages.key, key), gt(messages.id, Math.max(id, side.cleared)), isLeftTo(me.uid))

/** What came after a message, oldest first. */
export function messagesAfter(data: Data, place: Place, id: number): Message[] {
  return data.db.select().from(messages).where(after(place, id)).orderBy(messages.id).all()
}

/** The last ones before a message, or of all, oldest first; of some kinds only if they are named. */
export function messagesBefore(data: Data, place: Place, id: number, limit: number, kinds?: number[]): Message[] {
  const where = and(after(place, 0), id ? lt(messages.id, id) : undefined, kinds && inArray(messages.highmode, kinds))
  return data.db.select().from(messages).where(where).orderBy(desc(messages.id)).limit(limit).all().reverse()
}

/** Marks everything up to a message as read, and tells those who wrote it. */
export function markRead(data: Data, place: Place, lastmid: number) {
  const { me, type, cid, side } = place
  const last = Math.min(lastmid, side.last)
  if (last <= side.read)
    return
  const isOthers = ne(messages.uid, me.uid)
  const read = data.db.select({ id: messages.id, uid: messages.uid }).from(messages)
    .where(and(after(place, side.read), lte(messages.id, last), isOthers)).orderBy(messages.id).all()
  const left = data.db.select({ count: count() }).from(messages).where(and(after(place, Math.max(last, side.removed)), lte(messages.id, side.last), isOthers)).get()
  changeSide(data, place, { read: last, unread: left?.count })
  for (const { id, uid } of read.filter(({ uid }) => uid))
    data.signal(uid, { type: 'setread', chatid: type === 'group' ? cid : me.uid, dialogtype: type, mid: id })
}

/** The member has listened to a voice message to its end. */
export function markHeard(data: Data, { me: { uid }, key }: Place, mid: number) {
  if (data.find(messages, { id: mid, key, highmode: kinds.voice }))
    data.db.insert(heardVoices).values({ uid, mid }).onConflictDoNothing().run()
}

/** What keeps everybody from writing but the founder and the managers. */
function groupSilence(data: Data, group: Group, uid: number): string {
  const { id, allowpost, mute_schedule_enabled, mute_schedule_start: start, mute_schedule_end: end, normal_user_post_limit: most } = group
  if (isManager(data, group, uid))
    return ''
  if (!allowpost)
    return '全体禁言中'
  if (mute_schedule_enabled && isWithinSchedule(start, end))
    return buildMuteText(start, end)
  if (!most)
    return ''
  const written = data.db.select({ count: count() }).from(messages)
    .where(and(eq(messages.key, groupChatKey(id)), eq(messages.uid, uid), gte(messages.addtime, startOfDay()))).get()
  return written && written.count >= most ? `今日发言次数已达上限（${most}次）` : ''
}

/** Why the member may not write here; empty when nothing is in the way. */
export function silence(data: Data, { type, me, cid, peer, key, group }: Place): string {
  if (type === 'group')
    return formatMuteUntilText(findGroupMember(data, cid, me.uid)?.notalking) || groupSilence(data, group, me.uid)
  if (!peer)
    return '这里只有系统通知'
  if (hasBlocked(data, me.uid, peer.uid))
    return '您已屏蔽对方，解除后才能发送消息'
  if (findFriendship(data, peer.uid, me.uid))
    return ''
  if (isKeptApart(data, me.uid, peer.uid))
    return '该群禁止成员私聊及互加好友'
  const isInvited = memberSettingsOf(data, peer.uid).talk_private || data.find(messages, { key, uid: peer.uid })
  return isInvited ? '' : '对方只接收好友的消息'
}

export function checkWriting(data: Data, place: Place) {
  const reason = silence(data, place)
  if (reason)
    throw new Refusal(reason)
  // Nobody is told beforehand that somebody has blocked them.
  if (place.type === 'normal' && hasBlocked(data, place.cid, place.me.uid))
    throw new Refusal('消息已发出，但被对方拒收了')
}
