import type { Data } from './data'
import type { Conversation, Message, Side } from './data/conversations'
import type { Group } from './data/groups'
import type { Member } from './data/members'
import type { Call } from './routing'
import { after, conversationOf, groupKey, newestId, privateKey, sideOf } from './data/conversations'
import { findGroup, findGroupMember, isFounder } from './data/groups'
import { findFriendship, findMember, hasBlocked } from './data/members'
import { Refusal, signedIn, text, whole } from './routing'

/** A conversation as one of its members has it: a private chat has a peer, a group chat a group. */
export type Place = { me: Member, cid: number, conversation: Conversation, side: Side }
  & ({ type: 'normal', peer: Member, group?: undefined } | { type: 'group', group: Group, peer?: undefined })

/** The one way into a conversation: only who takes part gets in. */
export function enter(data: Data, me: Member, type: string, cid: number): Place {
  if (type === 'normal')
    return enterPrivate(data, me, cid)
  if (type === 'group')
    return enterGroup(data, me, cid)
  throw new Refusal('该功能暂未开放', { redirect: 'back' })
}

function enterPrivate(data: Data, me: Member, cid: number): Place {
  const peer = findMember(data, cid)
  if (!peer || peer === me)
    throw new Refusal('用户不存在', { redirect: 'back' })
  const conversation = conversationOf(data, privateKey(me.uid, cid))
  return { me, type: 'normal', cid, peer, conversation, side: sideOf(conversation, me.uid) }
}

function enterGroup(data: Data, me: Member, cid: number): Place {
  const group = findGroup(data, cid)
  if (!group)
    throw new Refusal('群组不存在', { redirect: 'back' })
  if (!findGroupMember(group, me.uid))
    throw new Refusal('您还不是该群成员', { redirect: 'back' })
  const conversation = conversationOf(data, groupKey(cid))
  return { me, type: 'group', cid, group, conversation, side: sideOf(conversation, me.uid) }
}

/** The conversation that a call names. */
export function placeOf(call: Call): Place {
  const { cid, dialogtype, type } = call.params
  return enter(call.data, signedIn(call), text(dialogtype) || text(type) || 'normal', whole(cid))
}

/** The same conversation as each of the others has it. */
export function othersOf(data: Data, place: Place): Place[] {
  if (place.type === 'normal')
    return [enter(data, place.peer, 'normal', place.me.uid)]
  return place.group.members.flatMap(({ uid }) => {
    const member = uid === place.me.uid ? undefined : findMember(data, uid)
    return member ? [enter(data, member, 'group', place.cid)] : []
  })
}

/** The messages that are there for this member. */
export const messagesOf = ({ conversation, side }: Place): Message[] => side.cleared ? after(conversation.messages, side.cleared) : conversation.messages

export function unreadOf({ me, conversation, side }: Place): Message[] {
  const seen = Math.max(side.read, side.removed, side.cleared)
  return after(conversation.messages, seen).filter(message => message.uid !== me.uid)
}

/** Marks everything up to a message as read, and tells those who wrote it. */
export function markRead(data: Data, place: Place, lastmid: number) {
  const { me, type, cid, conversation, side } = place
  const last = Math.min(lastmid, newestId(conversation))
  const read = after(conversation.messages, side.read).filter(message => message.id <= last && message.uid && message.uid !== me.uid)
  side.read = Math.max(side.read, last)
  for (const message of read)
    data.signal(message.uid, { type: 'setread', chatid: type === 'group' ? cid : me.uid, dialogtype: type, mid: message.id })
}

/** Why the member may not write here; empty when nothing is in the way. */
export function silence(data: Data, { type, me, peer, group, conversation }: Place): string {
  if (type === 'group') {
    const until = findGroupMember(group, me.uid)?.notalking ?? 0
    return until === 1 || until > Date.now() / 1000 ? '您已被禁言' : ''
  }
  if (hasBlocked(data, me.uid, peer.uid))
    return '您已屏蔽对方，解除后才能发送消息'
  const isInvited = findFriendship(data, peer.uid, me.uid) || peer.settings.talk_private || conversation.messages.some(message => message.uid === peer.uid)
  return isInvited ? '' : '对方只接收好友的消息'
}

/** The group and its conversation are gone for a member who leaves, and for everybody when the founder does. */
export function leaveGroup(data: Data, { me, cid, group, conversation }: Place & { type: 'group' }) {
  const isOver = isFounder(group, me.uid)
  const leaving = isOver ? group.members.map(member => member.uid) : [me.uid]
  group.members = group.members.filter(member => !leaving.includes(member.uid))
  for (const uid of leaving) {
    delete conversation.sides[uid]
    if (uid !== me.uid)
      data.push(uid, { type: 'rmdialog', ctypeid: groupKey(cid) })
  }
  if (!isOver)
    return
  data.groups = data.groups.filter(other => other !== group)
  delete data.conversations[groupKey(cid)]
}
