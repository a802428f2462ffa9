import { conversationKey, kinds } from '../../src/shared/chat'
import type { Data } from '../base/database'
import { now } from '../base/dates'
import { DomainEvent } from '../base/domainEvent'
import { changeParticipant, openConversation } from '../chat/conversations'
import { sendMessage } from '../chat/messages'
import { contactPermissions } from '../data/contacts'
import { isContactForbidden } from '../data/groups'
import type { Member } from '../data/members'
import { isActive, memberSettingsOf } from '../data/members'
import { blocks, findFriendship, findRequest, follows, followStatus, friendRequests, friendships, hasBlocked, waitingRequest } from '../data/relations'
import { Refusal } from '../routing'
import { recordContactChange } from './contacts'
import { rightsOf } from './memberGroups'

type FriendChange = 'friend-add' | 'friend-accept' | 'friend-delete' | 'friend-remark' | 'friend-block' | 'friend-unblock'

/** Records and pushes a change in a member's friend list. Called for each member whose list shows the change. */
function friendsChanged(data: Data, uid: number, peer: number, reason: FriendChange) {
  data.push(uid, { type: 'friend.contacts.changed', reason, revision: recordContactChange(data, uid, peer), peer })
}

/** Emitted when two members have become friends, e.g. for automatic greetings. */
export const friendshipMade = new DomainEvent<{ one: Member, other: Member }>()
/** Emitted for each friend request, e.g. for automatic acceptance. */
export const friendRequested = new DomainEvent<{ from: Member, to: Member }>()

/**
 * Throws if a member has as many friends as their membership allows. The text names the member, since it may be the
 * other one.
 */
function checkFriendLimit(data: Data, member: Member) {
  const { friends } = rightsOf(member)
  if (friends && data.count(friendships, { uid: member.uid }) >= friends)
    throw new Refusal(`${member.nickname}的会员等级最多可添加${friends}个好友`)
}

/** Makes two members friends and opens their conversation with a system message. */
function befriend(data: Data, me: Member, peer: Member, reason: FriendChange) {
  const pairs = [[me.uid, peer.uid], [peer.uid, me.uid]] as const
  for (const [uid, fuid] of pairs) {
    data.add(friendships, { uid, fuid, remark: findRequest(data, uid, fuid)?.remark })
    data.change(friendRequests, { uid, fuid }, { state: 'accepted', seen: true })
    friendsChanged(data, uid, fuid, reason)
  }
  const greeting = { highmode: kinds.system, message: '你们已经是好友了，开始聊天吧！' }
  sendMessage(data, openConversation(data, me, 'normal', peer.uid), greeting, { fromPage: 'makeFriend', fromUid: me.uid })
  friendshipMade.emit(data, { one: me, other: peer })
}

/**
 * Sends a friend request. Returns true if the two are friends now, because the other had sent one too or accepts all.
 */
export function applyToFriend(data: Data, me: Member, peer: Member, { note, remark }: { note: string, remark: string }): boolean {
  const pair = { uid: me.uid, fuid: peer.uid }
  if (me.uid === peer.uid)
    throw new Refusal('不能添加自己为好友')
  if (findFriendship(data, me.uid, peer.uid))
    throw new Refusal('对方已经是好友')
  if (hasBlocked(data, me.uid, peer.uid))
    throw new Refusal('您已拉黑对方，请先取消拉黑')
  if (hasBlocked(data, peer.uid, me.uid))
    throw new Refusal('对方暂不接受您的好友申请')
  if (isContactForbidden(data, me.uid, peer.uid))
    throw new Refusal('该群禁止成员私聊及互加好友')
  checkFriendLimit(data, me)
  const isWelcome = waitingRequest(data, peer.uid, me.uid) || (isActive(peer) && !memberSettingsOf(data, peer.uid).validation_apply)
  if (isWelcome)
    checkFriendLimit(data, peer)

  const before = findRequest(data, me.uid, peer.uid)
  const request = { note, remark: remark === peer.nickname ? '' : remark, state: 'waiting', addtime: now() } as const
  if (before)
    data.change(friendRequests, pair, request)
  else
    data.add(friendRequests, { ...pair, ...request })

  if (isWelcome) {
    befriend(data, me, peer, 'friend-add')
    return true
  }
  friendRequested.emit(data, { from: me, to: peer })
  // Editing a pending request sends no second notification.
  if (before?.state !== 'waiting') {
    data.change(friendRequests, pair, { seen: false })
    data.push(peer.uid, { type: 'makefriend', uid: me.uid, nickname: me.nickname })
  }
  return false
}

/**
 * Like `applyToFriend`, but returns false if the request is refused, for callers that continue without a friendship.
 */
export function offerFriendship(data: Data, me: Member, peer: Member): boolean {
  try {
    return applyToFriend(data, me, peer, { note: '', remark: '' })
  }
  catch (error) {
    if (error instanceof Refusal)
      return false
    throw error
  }
}

export function acceptFriend(data: Data, me: Member, peer: Member) {
  if (findFriendship(data, me.uid, peer.uid))
    throw new Refusal('对方已经是好友')
  if (!waitingRequest(data, peer.uid, me.uid))
    throw new Refusal('该好友申请已失效')
  checkFriendLimit(data, me)
  checkFriendLimit(data, peer)
  data.remove(blocks, { uid: me.uid, fuid: peer.uid })
  befriend(data, me, peer, 'friend-accept')
}

export function refuseRequest(data: Data, me: Member, peer: Member) {
  data.change(friendRequests, { uid: peer.uid, fuid: me.uid, state: 'waiting' }, { state: 'refused', seen: true })
}

/** Ends a friendship on both sides, and clears the conversation for the member who ends it. */
export function removeFriend(data: Data, me: Member, peer: Member) {
  if (!findFriendship(data, me.uid, peer.uid))
    throw new Refusal('对方还不是您的好友')
  for (const [uid, fuid] of [[me.uid, peer.uid], [peer.uid, me.uid]] as const) {
    data.remove(friendships, { uid, fuid })
    data.remove(friendRequests, { uid, fuid })
    data.remove(contactPermissions, { uid, fuid })
    friendsChanged(data, uid, fuid, 'friend-delete')
  }
  const conversation = openConversation(data, me, 'normal', peer.uid)
  changeParticipant(data, conversation, { removed: conversation.participant.last, cleared: conversation.participant.last, unread: 0, pinned: false })
  data.push(me.uid, { type: 'rmdialog', ctypeid: conversationKey(conversation) })
}

export function renameFriend(data: Data, me: Member, peer: Member, remark: string) {
  // Without a remark, the friend's row follows later changes of their nickname.
  if (!data.change(friendships, { uid: me.uid, fuid: peer.uid }, { remark: remark === peer.nickname ? '' : remark, letter: '' }))
    throw new Refusal('对方还不是您的好友')
  friendsChanged(data, me.uid, peer.uid, 'friend-remark')
}

/** Blocks or unblocks a member. Returns true if they are blocked now. */
export function toggleBlock(data: Data, me: Member, peer: Member): boolean {
  if (me.uid === peer.uid)
    throw new Refusal('不能拉黑自己')
  const pair = { uid: me.uid, fuid: peer.uid }
  const isBlocked = data.remove(blocks, pair) === 0
  if (isBlocked) {
    data.add(blocks, pair)
    refuseRequest(data, me, peer)
  }
  const reason = isBlocked ? 'friend-block' : 'friend-unblock'
  if (findFriendship(data, me.uid, peer.uid)) {
    friendsChanged(data, me.uid, peer.uid, reason)
    friendsChanged(data, peer.uid, me.uid, reason)
  }
  return isBlocked
}

/** Follows or unfollows a member. Returns the new relation, see `followStatus`. */
export function follow(data: Data, me: Member, peer: Member, on: boolean): number {
  if (me.uid === peer.uid)
    throw new Refusal('不能关注自己')
  const pair = { uid: me.uid, fuid: peer.uid }
  if (!on)
    data.remove(follows, pair)
  else if (hasBlocked(data, peer.uid, me.uid))
    throw new Refusal('暂时无法关注对方')
  else
    data.db.insert(follows).values(pair).onConflictDoNothing().run()
  data.signal(peer.uid, { type: 'follow', uid: me.uid })
  return followStatus(data, me.uid, peer.uid)
}
