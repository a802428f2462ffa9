/*
 * Turns a type and an id into a conversation that the member takes part in, then reads its
 * messages, tracks what has been read and decides who may post. Access is checked while a
 * conversation is opened; the functions that take a `Conversation` rely on that. Its `key` links
 * the messages with one participant row for each member. The ids in that row (`last`, `read`,
 * `removed`, `cleared`) are compared with message ids, so a higher id counts as later. The loaded
 * `participant` is a snapshot that `changeParticipant` doesn't update.
 */
import { and, count, desc, eq, gt, gte, inArray, lt, lte, ne, sql } from 'drizzle-orm'
import { kinds } from '../../src/shared/chat'
import { formatMuteUntilText } from '../../src/shared/groups/mutes'
import { buildMuteText, isWithinSchedule } from '../../src/shared/groups/muteSchedule'
import type { Data } from '../base/database'
import { startOfDay } from '../base/dates'
import { groupChatKey, noticeKey, privateChatKey } from '../data/conversationKeys'
import type { Message, Participant } from '../data/conversations'
import { deletions, playedVoices, messages, participants } from '../data/conversations'
import type { Group } from '../data/groups'
import { findGroup, findGroupMember, isContactForbidden, isManager } from '../data/groups'
import type { Member } from '../data/members'
import { findMember, memberSettingsOf } from '../data/members'
import { findFriendship, hasBlocked } from '../data/relations'
import type { Call } from '../routing'
import { Refusal, signedIn, text, whole } from '../routing'

/**
 * A conversation as the member `me` sees it. A private chat has a `peer`, a group chat a `group`, system notices have
 * neither.
 */
export type Conversation = { me: Member, cid: number, key: string, participant: Participant }
  & ({ type: 'normal', peer: Member, group?: undefined } | { type: 'group', group: Group, peer?: undefined } | { type: 'wallet_notice' | 'task_notice', group?: undefined, peer?: undefined })

/** Loads a conversation and throws unless the member takes part in it. */
export function openConversation(data: Data, me: Member, type: 'normal', cid: number): Conversation & { type: 'normal' }
export function openConversation(data: Data, me: Member, type: string, cid: number): Conversation
export function openConversation(data: Data, me: Member, type: string, cid: number): Conversation {
  if (type === 'normal')
    return openPrivateChat(data, me, cid)
  if (type === 'group')
    return openGroupChat(data, me, cid)
  // System notices have no counterpart, so the given `cid` is ignored and set to 0, and the key is
  // built from the member's own uid.
  if (type === 'wallet_notice' || type === 'task_notice') {
    const conversation = { me, type, cid: 0, key: noticeKey(type, me.uid) } as const
    return { ...conversation, participant: participantOf(data, conversation) }
  }
  throw new Refusal('该功能暂未开放', { redirect: 'back' })
}

function openPrivateChat(data: Data, me: Member, cid: number): Conversation & { type: 'normal' } {
  const peer = findMember(data, cid)
  // The member's own uid is refused like an unknown one, so nobody can open a private chat with
  // themselves.
  if (!peer || peer.uid === me.uid)
    throw new Refusal('用户不存在', { redirect: 'back' })
  // Both sides must arrive at the same key, since the peer's messages are looked up under it too.
  const conversation = { me, type: 'normal', cid, key: privateChatKey(me.uid, cid) } as const
  return { ...conversation, peer, participant: participantOf(data, conversation) }
}

function openGroupChat(data: Data, me: Member, cid: number): Conversation {
  const group = findGroup(data, cid)
  if (!group)
    throw new Refusal('群组不存在', { redirect: 'back' })
  // Membership decides, not the participant row: whoever is no longer a member can't open the chat
  // even if their row still exists.
  if (!findGroupMember(data, cid, me.uid))
    throw new Refusal('您还不是该群成员', { redirect: 'back' })
  const conversation = { me, type: 'group', cid, key: groupChatKey(cid) } as const
  return { ...conversation, group, participant: participantOf(data, conversation) }
}

/** The conversation that a request names. */
export function conversationOf(call: Call): Conversation {
  const { cid, dialogtype, type } = call.params
  // `dialogtype` wins over `type`, and a request with neither means a private chat.
  return openConversation(call.data, signedIn(call), text(dialogtype) || text(type) || 'normal', whole(cid))
}

/**
 * What is known before the participant row is loaded, and enough to find or write that row.
 */
type ConversationRef = Pick<Conversation, 'me' | 'type' | 'cid' | 'key'>

/**
 * Without a stored row this returns one with zeros and doesn't save it; the first
 * `changeParticipant` creates it.
 */
function participantOf(data: Data, { me: { uid }, type, cid, key }: ConversationRef): Participant {
  return data.find(participants, { key, uid })
    ?? { key, uid, type, cid, last: 0, unread: 0, read: 0, removed: 0, cleared: 0, pinned: false, muted: false }
}

/**
 * Creates the row or updates the given fields, leaving the others as stored. The conflict target
 * needs a unique index on key and uid.
 */
export function changeParticipant(data: Data, { me: { uid }, type, cid, key }: ConversationRef, changes: Partial<Participant>) {
  data.db.insert(participants).values({ key, uid, type, cid, ...changes }).onConflictDoUpdate({ target: [participants.key, participants.uid], set: changes }).run()
}

/**
 * Deleting is a matter of one member: the message row stays, and this hides it from that uid
 * alone.
 */
const isNotDeletedBy = (uid: number) => sql`NOT EXISTS (SELECT 1 FROM ${deletions} WHERE ${deletions.uid} = ${uid} AND ${deletions.mid} = ${messages.id})`

/** Leaves out messages that the member has deleted. */
const isVisibleAfter = ({ key, participant, me }: Conversation, id: number) => and(eq(messages.key, key), gt(messages.id, Math.max(id, participant.cleared)), isNotDeletedBy(me.uid))

/** Messages after the one with this id, oldest first. */
export function messagesAfter(data: Data, conversation: Conversation, id: number): Message[] {
  return data.db.select().from(messages).where(isVisibleAfter(conversation, id)).orderBy(messages.id).all()
}

/**
 * The latest messages before the one with this id (0 for the end of the conversation), oldest first, optionally of some
 * kinds only.
 */
export function messagesBefore(data: Data, conversation: Conversation, id: number, limit: number, kinds?: number[]): Message[] {
  // Hidden messages are filtered out before the limit applies, so they don't use it up. Sorting
  // downwards picks the messages nearest to `id`: with ids 1 to 9, `id` 8 and `limit` 3 it reads
  // 7, 6, 5, and the reversal gives 5, 6, 7.
  const where = and(isVisibleAfter(conversation, 0), id ? lt(messages.id, id) : undefined, kinds && inArray(messages.highmode, kinds))
  return data.db.select().from(messages).where(where).orderBy(desc(messages.id)).limit(limit).all().reverse()
}

/** Marks all messages up to `lastmid` as read and notifies their senders. */
export function markRead(data: Data, conversation: Conversation, lastmid: number) {
  const { me, type, cid, participant } = conversation
  // A phone may name an id beyond the newest message, so it is capped. With the check below, the
  // read mark can only move forward.
  const last = Math.min(lastmid, participant.last)
  if (last <= participant.read)
    return
  const isOthers = ne(messages.uid, me.uid)
  // Must use the old `participant.read`: these are the messages that become read with this call,
  // without the member's own.
  const read = data.db.select({ id: messages.id, uid: messages.uid }).from(messages)
    .where(and(isVisibleAfter(conversation, participant.read), lte(messages.id, last), isOthers)).orderBy(messages.id).all()
  // Counts anew instead of subtracting. With `read` 10, `last` 20 and `lastmid` 15, messages 11 to
  // 15 become read and `unread` is the number of others' visible messages from 16 to 20. Those up
  // to `removed` don't count.
  const remaining = data.db.select({ count: count() }).from(messages).where(and(isVisibleAfter(conversation, Math.max(last, participant.removed)), lte(messages.id, participant.last), isOthers)).get()
  changeParticipant(data, conversation, { read: last, unread: remaining?.count })
  // Messages with uid 0 have no sender to notify. In a private chat the sender knows the
  // conversation by this member's uid, hence `me.uid` as `chatid`.
  for (const { id, uid } of read.filter(({ uid }) => uid))
    data.signal(uid, { type: 'setread', chatid: type === 'group' ? cid : me.uid, dialogtype: type, mid: id })
}

/** Marks a voice message as played. */
export function markVoicePlayed(data: Data, { me: { uid }, key }: Conversation, mid: number) {
  // Ignores ids from other conversations and messages that aren't voice. Playing one again changes
  // nothing.
  if (data.find(messages, { id: mid, key, highmode: kinds.voice }))
    data.db.insert(playedVoices).values({ uid, mid }).onConflictDoNothing().run()
}

/** Why ordinary members may not post in a group now; empty if they may. Founder and managers always may. */
function groupPostingRestriction(data: Data, group: Group, uid: number): string {
  const { id, allowpost, mute_schedule_enabled, mute_schedule_start: start, mute_schedule_end: end, normal_user_post_limit: dailyLimit } = group
  if (isManager(data, group, uid))
    return ''
  if (!allowpost)
    return '全体禁言中'
  if (mute_schedule_enabled && isWithinSchedule(start, end))
    return buildMuteText(start, end)
  // A limit of 0 means no limit. With a limit of 3 the third message of the day still passes, as 2
  // are counted before it; the fourth is refused.
  if (!dailyLimit)
    return ''
  const postedToday = data.db.select({ count: count() }).from(messages)
    .where(and(eq(messages.key, groupChatKey(id)), eq(messages.uid, uid), gte(messages.addtime, startOfDay()))).get()
  return postedToday && postedToday.count >= dailyLimit ? `今日发言次数已达上限（${dailyLimit}次）` : ''
}

/** Why the member may not post in a conversation; empty if they may. */
export function postingRestriction(data: Data, { type, me, cid, peer, key, group }: Conversation): string {
  // A personal mute comes first and so applies to managers too, who are exempt from the group's
  // general rules only.
  if (type === 'group')
    return formatMuteUntilText(findGroupMember(data, cid, me.uid)?.notalking) || groupPostingRestriction(data, group, me.uid)
  if (!peer)
    return '这里只有系统通知'
  if (hasBlocked(data, me.uid, peer.uid))
    return '您已屏蔽对方，解除后才能发送消息'
  // Friends may write regardless of the two rules below.
  if (findFriendship(data, peer.uid, me.uid))
    return ''
  if (isContactForbidden(data, me.uid, peer.uid))
    return '该群禁止成员私聊及互加好友'
  // An earlier message from the peer in this chat counts as an invitation, even if the member has
  // cleared or deleted it since.
  const isInvited = memberSettingsOf(data, peer.uid).talk_private || data.find(messages, { key, uid: peer.uid })
  return isInvited ? '' : '对方只接收好友的消息'
}

/**
 * For a private chat `cid` is the peer's uid, so the last check asks about a block in the opposite
 * direction to the one in `postingRestriction`.
 */
export function checkMayPost(data: Data, conversation: Conversation) {
  const reason = postingRestriction(data, conversation)
  if (reason)
    throw new Refusal(reason)
  // `postingRestriction` leaves this one out, since a chat's page shows its text and would reveal the block.
  if (conversation.type === 'normal' && hasBlocked(data, conversation.cid, conversation.me.uid))
    throw new Refusal('消息已发出，但被对方拒收了')
}
